import type { IconName } from '#app/ui/icons.ts'
import { haptic } from '#app/ui/motion/haptic.ts'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { SheetProps } from '#simple/sheets/sheet.ts'
import { follow, leads, type Way } from '#simple/way.ts'
import { useAddT } from './texts.ts'

const SOURCES: readonly { id: 'card' | 'exchange' | 'friend'; icon: IconName; way: Way }[] = [
  { id: 'card', icon: 'card', way: { to: 'panel', view: 'buycard' } },
  { id: 'exchange', icon: 'withdraw', way: { to: 'panel', view: 'receive' } },
  { id: 'friend', icon: 'friends', way: { to: 'sheet', sheet: { k: 'mycard' } } },
]

/** Networks with a panel of their own, for accounts that have an address there. */
const NETWORKS = [
  { id: 'quantus', symbol: 'QTC', isFor: ({ kind }: WalletAccount) => kind === 'hd' },
  { id: 'algorand', symbol: 'ALGO', isFor: ({ algorandAddress }: WalletAccount) => algorandAddress !== '' },
  { id: 'starknet', symbol: 'STRK', isFor: ({ starknetAddress }: WalletAccount) => starknetAddress !== '' },
] as const

export function AddMoney({ bridge, openSheet, close }: SheetProps) {
  const t = useAddT()
  const ways = [
    ...SOURCES,
    ...NETWORKS.filter(({ isFor }) => isFor(bridge.account)).map(({ id, symbol }) => ({
      id,
      mark: <TokenIcon symbol={symbol} chainId={id} />,
      way: { to: 'panel', view: id } satisfies Way,
    })),
  ]
  return (
    <>
      <PanelBar title={t('add.title')} onClose={() => close()} />
      <p className="z-text">{t('add.intro')}</p>
      <Rows>
        {ways
          .filter(({ way }) => leads(way, bridge))
          .map(({ id, way, ...picture }) => (
            <Row
              key={id}
              {...picture}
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
