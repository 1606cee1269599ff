import { useQuery } from '@tanstack/react-query'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { parseAmount } from '#lib/amounts/baseUnits.ts'
import type { PqTransferRecord } from '#pq/transfer/core/pqTransferRecord.ts'
import { quoteDepositFee } from '#pq/transfer/quoteDepositFee.ts'

import type { TransferPanel } from './useTransferPanel.ts'

/** What the deposit of a stored transfer costs now, where its vault's network has a price of its own. */
export function useDepositFee(
  { account, tokens }: Pick<TransferPanel, 'account' | 'tokens'>,
  { depositAddress, from, fromAsset: id, amount }: PqTransferRecord,
  isWanted: boolean,
) {
  const fromAsset = tokens.find((token) => token.id === id)
  const amountRaw = fromAsset && parseAmount(amount, fromAsset.decimals)
  const isAsked = isWanted && (from === 'monad' || from === 'ethereum') && typeof amountRaw === 'bigint'
  const { data, error } = useQuery({
    queryKey: ['pqx-fee', account.id, depositAddress],
    queryFn: () => {
      if (!fromAsset || typeof amountRaw !== 'bigint') throw new Error('The transfer has no amount')
      return quoteDepositFee({ account, keyring }, { from, fromAsset, amountRaw })
    },
    enabled: isAsked,
    refetchInterval: 30_000,
    retry: false,
  })
  return {
    most: isAsked ? data : undefined,
    /** Nothing is paid before the person has seen it. */
    isMissing: isAsked && (data === undefined || error !== null),
    problem: isAsked && error ? humanizeError(error) : undefined,
  }
}
