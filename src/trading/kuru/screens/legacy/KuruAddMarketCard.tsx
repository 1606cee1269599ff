import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { AddressText } from '#app/ui/AddressText.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'
import { useRun } from '#app/ui/useRun.ts'
import {
  addCustomMarket,
  isMarketAddress,
  readCustomMarkets,
  removeCustomMarket,
} from '#trading/kuru/legacy/customMarkets.ts'
import { useKuruRead } from '#trading/kuru/screens/useKuruDesk.ts'

import { useKuruV1T } from './texts.ts'

/** `onChanged` reads the screen again, this card's list included. */
export function KuruAddMarketCard({ owner, onChanged }: { owner: string; onChanged: () => Promise<void> }) {
  const t = useKuruV1T()
  const [text, setText] = useState('')
  const [error, setError] = useState<string>()
  const { data: added = [] } = useKuruRead(['added', owner], () => readCustomMarkets(owner))
  const fail = (failure: unknown) => setError(humanizeError(failure))
  const { busy, run } = useRun({ onStart: () => setError(undefined), onSuccess: onChanged, onError: fail })
  const add = async () => {
    const { label } = await addCustomMarket(owner, text)
    toast(t('markets.add.toast', { market: label }), 'positive')
    setText('')
  }
  return (
    <Columns>
      <>
        <TextField
          code
          label={t('markets.add.title')}
          placeholder="0x…"
          note={t('markets.add.body')}
          error={error}
          value={text}
          onChange={(typed) => setText(typed.trim())}
        />
        <BigButton busy={busy} disabled={!busy && !isMarketAddress(text)} onClick={() => void run(add)}>
          {t(busy ? 'markets.add.checking' : 'markets.add.button')}
        </BigButton>
        <p className="z-note">{t('markets.add.note')}</p>
      </>
      {added.length > 0 && (
        <Section title={t('markets.add.mine')}>
          <Rows>
            {added.map(({ id, label, address }) => (
              <div key={id} className="z-row-and-key" role="group" aria-label={label}>
                <Row name={label} note={<AddressText address={address} short />} />
                <Button
                  intent="plain"
                  onClick={() => void removeCustomMarket(owner, address).then(onChanged, fail)}
                >
                  {t('markets.add.remove')}
                </Button>
              </div>
            ))}
          </Rows>
        </Section>
      )}
    </Columns>
  )
}
