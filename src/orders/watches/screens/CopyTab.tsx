import { NumberField } from '#app/ui/NumberField.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import type { WatchPrefill } from '#orders/panelArgs.ts'
import { useWatchT } from '#orders/watches/texts.ts'
import { copyWatch } from '#orders/watches/watchRequests.ts'

import { ArmButton } from './ArmButton.tsx'
import { useArming } from './useArming.ts'
import { useFields } from './useFields.ts'
import { useVenue } from './useVenue.ts'

export function CopyTab({ initial }: { initial: WatchPrefill }) {
  const t = useWatchT()
  const arming = useArming()
  const { venue, setVenue, symbol, buy } = useVenue(initial)
  const { texts, change, field } = useFields({ wallet: initial.token ?? '', monad: '1', solana: '0.5' })
  const clearWallet = () => change({ wallet: '' })
  const request = () => copyWatch(venue, { wallet: texts.wallet, least: texts[venue], buy: buy.value })
  return (
    <>
      <p className="z-note">{t('limit.copy.intro')}</p>
      <Segments
        label={t('limit.network')}
        choices={[
          { id: 'monad', text: 'Monad · nad.fun' },
          { id: 'solana', text: 'Solana' },
        ]}
        chosen={venue}
        onChoose={(id) => {
          if (id !== venue) clearWallet()
          setVenue(id)
        }}
      />
      <TextField
        code
        label={t(venue === 'monad' ? 'limit.copy.targetMonad' : 'limit.copy.targetSolana')}
        placeholder={t('limit.copy.placeholder')}
        {...field('wallet')}
      />
      <NumberField label={t('limit.copy.minSpend', { symbol })} {...field(venue)} />
      <NumberField label={t('limit.copy.yourBuy', { symbol })} {...buy} />
      <ArmButton
        arming={arming}
        text={t('limit.copy.button')}
        enabling={t('limit.copy.enableCopy')}
        onClick={() => arming.arm(request, clearWallet)}
      />
    </>
  )
}
