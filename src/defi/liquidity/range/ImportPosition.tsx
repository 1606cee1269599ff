import { useMutation } from '@tanstack/react-query'
import { useState } from 'react'
import type { Address } from 'viem'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Button } from '#app/ui/Button.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { activeChain } from '#chains/activeChain.ts'
import { LIQUIDITY_CHAIN } from '#config/deployment/liquidity.ts'

import { importPosition } from './listPositions.ts'
import { useV4T } from './texts.ts'

export function ImportPosition({
  owner,
  disabled,
  onImported,
}: {
  owner: Address
  disabled: boolean
  onImported: () => Promise<unknown>
}) {
  const t = useV4T()
  const [text, setText] = useState('')
  const { mutate, reset, error, isPending } = useMutation({
    mutationFn: async () => {
      await importPosition(activeChain(LIQUIDITY_CHAIN), owner, BigInt(text))
      await onImported()
      setText('')
    },
  })
  return (
    <Pane>
      <TextField
        label={t('v4.importTitle')}
        placeholder={t('v4.importPlaceholder')}
        inputMode="numeric"
        value={text}
        onChange={(typed) => {
          setText(typed.replace(/\D/g, ''))
          reset()
        }}
        note={t('v4.importNote')}
        error={error ? humanizeError(error) : undefined}
      />
      <Button intent="ghost" busy={isPending} disabled={disabled || text === ''} onClick={() => mutate()}>
        {t('v4.import')}
      </Button>
    </Pane>
  )
}
