import { useQuery } from '@tanstack/react-query'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { toast } from '#app/ui/toast.ts'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { isOpenNearBuy, type NearBuyRecord } from '#near/buy/core/nearBuyRecord.ts'
import { dismissBuy, readUnfinishedBuys, type UnfinishedBuy } from '#near/buy/unfinishedBuys.ts'

import { useBuyT } from './texts.ts'

interface UnfinishedBuysProps {
  accountId: string
  tokenId: string
  onResume: (record: NearBuyRecord) => void
}

/** The buys of this token that a reload or a closed window left behind, each with where its money is. */
export function UnfinishedBuys({ accountId, tokenId, onResume }: UnfinishedBuysProps) {
  const t = useBuyT()
  const {
    data = [],
    isError,
    refetch,
  } = useQuery({
    queryKey: ['near-buys', accountId, tokenId],
    queryFn: () => readUnfinishedBuys(accountId, tokenId),
    // Another window may move a buy on at any time.
    refetchInterval: ({ state }) => (state.data?.length ? 5000 : false),
    gcTime: 0,
  })
  const dismiss = async (buy: UnfinishedBuy) => {
    await dismissBuy(accountId, buy).catch((error: unknown) => toast(humanizeError(error), 'alert'))
    await refetch()
  }
  if (isError) return <Notice tone="bad">{t('buy.ledgerUnread')}</Notice>
  return data.map((buy) => {
    const { record, whereabouts } = buy
    const isInterrupted = !isOpenNearBuy(record) && whereabouts !== 'running'
    return (
      <WarningBox
        key={record.depositAddress}
        title={t(isInterrupted ? 'buy.interruptedTitle' : 'buy.openTitle', record)}
      >
        <div className="z-group">
          <p>{t(`where.${whereabouts}`, record)}</p>
          <div>
            {isOpenNearBuy(record) && <Button onClick={() => onResume(record)}>{t('buy.resume')}</Button>}
            {isInterrupted && (
              <Button intent="ghost" onClick={() => void dismiss(buy)}>
                {t('buy.gotIt')}
              </Button>
            )}
          </div>
        </div>
      </WarningBox>
    )
  })
}
