import { hasPanel, type PanelContext } from '#shell/panels.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'

import { useHomeT } from './texts.ts'

/** The two things beside money that people open most. */
export function Shortcuts({ open }: Pick<PanelContext, 'open'>) {
  const t = useHomeT()
  const shortcuts = [
    { id: 'privatemonad', icon: 'lock', name: t('shortcut.private'), note: t('shortcut.private.sub') },
    { id: 'passwords', icon: 'key', name: t('shortcut.passwords'), note: t('shortcut.passwords.sub') },
  ] as const
  const there = shortcuts.filter(({ id }) => hasPanel(id))
  if (there.length === 0) return null
  return (
    <Rows>
      {there.map(({ id, ...row }) => (
        <Row key={id} {...row} go onClick={() => open(id)} />
      ))}
    </Rows>
  )
}
