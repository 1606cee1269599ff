import type { IconName } from '#app/ui/icons.ts'
import { haptic } from '#app/ui/motion/haptic.ts'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'

import type { SheetProps } from '#simple/sheets/sheet.ts'
import { follow, leads, type Way } from '#simple/way.ts'
import { useAddT } from './texts.ts'

/** The ways in for money. */
const SOURCES: readonly { id: 'card' | 'exchange' | 'friend'; icon: IconName; way: Way }[] = [
  { id: 'card', icon: 'card', way: { to: 'panel', view: 'buycard' } },
  { id: 'exchange', icon: 'withdraw', way: { to: 'panel', view: 'receive' } },
  { id: 'friend', icon: 'friends', way: { to: 'sheet', sheet: { k: 'mycard' } } },
]

export function AddMoney({ bridge, openSheet, close }: SheetProps) {
  const t = useAddT()
  return (
    <>
      <PanelBar title={t('add.title')} onClose={() => close()} />
      <p className="z-text">{t('add.intro')}</p>
      <Rows>
        {SOURCES.filter(({ way }) => leads(way, bridge)).map(({ id, icon, way }) => (
          <Row
            key={id}
            icon={icon}
            name={t(`add.${id}.title`)}
            note={t(`add.${id}.body`)}
            go
            onClick={() => {
              haptic()
              close(() => follow(way, bridge, openSheet))
            }}
          />
        ))}
      </Rows>
      <p className="z-note">{t('add.note')}</p>
    </>
  )
}
