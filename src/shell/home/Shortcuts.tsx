import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import type { TabContext } from '#shell/tabs.tsx'
import { hasPanel } from '#shell/wiring/rooms.ts'

import { useHomeT } from './texts.ts'

export function Shortcuts({ open }: Pick<TabContext, 'open'>) {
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
