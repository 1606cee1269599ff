import { useState } from 'react'
import { getAddress } from 'viem'

import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Button } from '#app/ui/Button.tsx'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { Declined } from '#app/ui/flow/flow.ts'
import { Icon } from '#app/ui/Icon.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { More } from '#app/ui/More.tsx'
import { GhostTiles, NftGrid } from '#app/ui/NftGrid.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import type { PqCall } from '#core/pq/pqAccount.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import type { NftItem } from '#portfolio/nfts/core/nftItem.ts'
import { nftTiles } from '#portfolio/nfts/nftTiles.ts'
import { useNftsT } from '#portfolio/nfts/texts.ts'
import { type PqNft, pqNftTransferCall, readPqNftHolding } from '#pq/account/pqNfts.ts'
import { draftPqCalls, sendPqCalls } from '#pq/account/sendPqCalls.ts'
import type { PqFee } from '#pq/core/pqGas.ts'
import { usePqT } from '#pq/texts.ts'
import { useSendT } from '#send/texts.ts'

import { feeFacts } from './feeFacts.tsx'
import { PqRecipientField, usePqRecipient } from './PqRecipientField.tsx'
import type { PqTaskProps } from './PqTask.ts'
import { usePartyOf } from './usePartyOf.ts'
import { usePqFlow } from './usePqFlow.ts'
import { usePqNfts } from './usePqNfts.ts'
import { isPqFeeHigh, usePqNotes } from './usePqNotes.tsx'

interface ChosenNft extends PqNft {
  readonly name: string
  readonly held: bigint
}

interface Gift {
  readonly nft: ChosenNft
  readonly count: bigint
  readonly to: string
  readonly call: PqCall
  readonly fee: PqFee
}

/** Sends an NFT of the account: one from the list, or one that the person names. */
export function PqNftSheet({ view, state, blocked, understood, setUnderstood, onClose }: PqTaskProps) {
  const t = usePqT()
  const common = useCommonT()
  const sendT = useSendT()
  const { chain, net } = view
  const { party, shortName } = usePartyOf(view)
  const notesOn = usePqNotes({ understood, setUnderstood })
  const [nft, setNft] = useState<ChosenNft>()
  const [to, setTo] = useState('')
  const [count, setCount] = useState('1')
  const recipient = usePqRecipient(view, to, { from: state.address, coin: nft?.contract })
  const wanted = /^\d{1,78}$/.test(count.trim()) ? BigInt(count.trim()) : 0n
  const countFault =
    nft && (wanted < 1n || wanted > nft.held) ? t('nft.tooMany', { held: nft.held }) : undefined
  const flow = usePqFlow<Gift>(view, {
    plan: async () => {
      if (!nft) throw new Error('This form is not complete')
      const { standard, balance } = await readPqNftHolding(state.address, nft.contract, nft.tokenId, net)
      if (standard !== nft.standard || balance < wanted) return new Declined(t('nft.notHeld'))
      const call = pqNftTransferCall(nft, state.address, to, wanted)
      return { nft, count: wanted, to: to.trim(), call, fee: await view.quote(draftPqCalls([call])) }
    },
    send: ({ call, nft: { contract: address, name: symbol }, ...gift }, request) => {
      const paid = { to: gift.to, coin: { address, symbol }, amount: Number(gift.count) }
      return sendPqCalls({ ...request, calls: [call], paid })
    },
  })
  return (
    <ActionSheet
      panel
      flow={flow}
      onClose={onClose}
      form={{
        title: t('nft.title'),
        button: common('act.review'),
        feeOn: blocked?.feeOn,
        missing: blocked?.why ?? (nft ? (recipient.missing ?? countFault) : t('nft.pick')),
        children: nft ? (
          <>
            <Rows>
              <Row
                icon="nfts"
                name={nft.name}
                note={`${shortAddress(nft.contract)} · #${nft.tokenId} · ${nft.standard}`}
                go={sendT('form.change')}
                onClick={() => setNft(undefined)}
              />
            </Rows>
            {nft.standard === 'ERC-1155' && (
              <TextField
                label={t('nft.count', { held: nft.held })}
                inputMode="numeric"
                value={count}
                onChange={setCount}
                error={countFault}
              />
            )}
            <PqRecipientField view={view} value={to} onChange={setTo} error={recipient.error} />
          </>
        ) : (
          <NftChoice
            view={view}
            owner={state.address}
            onChoose={(chosen) => {
              setNft(chosen)
              setCount('1')
            }}
          />
        ),
      }}
      review={(gift) => ({
        title: sendT('review.title'),
        lead: {
          mark: <Icon name="nfts" />,
          amount: gift.nft.name,
          symbol: gift.count > 1n ? `× ${gift.count}` : '',
          note: `${shortAddress(gift.nft.contract)} · #${gift.nft.tokenId}`,
        },
        party: party(
          gift.to,
          gift.nft.contract,
          undefined,
          notesOn({ isFeeHigh: isPqFeeHigh(net, gift.fee) }),
        ),
        facts: feeFacts(view, gift.fee),
        button: t('nft.button', gift.nft),
        doing: t('signing'),
      })}
      done={(_, gift) => ({ title: t('nft.done', { name: gift.nft.name, to: shortName(gift.to) }) })}
      receiptUrl={(hash) => transactionPage(chain.id, hash)}
    />
  )
}

function NftChoice({
  view,
  owner,
  onChoose,
}: {
  view: PqTaskProps['view']
  owner: Hex
  onChoose: (nft: ChosenNft) => void
}) {
  const t = usePqT()
  const sendT = useSendT()
  const { nfts, hasFailed, readAgain } = usePqNfts(view)
  const nftT = useNftsT()
  const [withHidden, setWithHidden] = useState(false)
  const [contract, setContract] = useState('')
  const [tokenId, setTokenId] = useState('')
  const [problem, setProblem] = useState<string>()
  const [isChecking, setIsChecking] = useState(false)

  const check = async (address: string, id: string, name: string) => {
    setProblem(undefined)
    if (!isHexAddress(address.trim())) return setProblem(sendT('form.badAddress', { chain: view.chain.name }))
    if (!/^\d{1,78}$/.test(id.trim())) return setProblem(t('nft.badId'))
    const chosen = { contract: getAddress(address.trim().toLowerCase()), tokenId: BigInt(id.trim()), name }
    setIsChecking(true)
    try {
      const { standard, balance } = await readPqNftHolding(owner, chosen.contract, chosen.tokenId, view.net)
      if (balance === 0n) setProblem(t('nft.notHeld'))
      else onChoose({ ...chosen, standard, held: balance })
    } catch (error) {
      setProblem(humanizeError(error))
    }
    setIsChecking(false)
  }
  const items = nfts ? [...nfts.shown, ...(withHidden ? nfts.hidden : [])] : []
  const tiles = nftTiles(items).map((tile, at) => ({ ...tile, item: items[at] as NftItem }))
  return (
    <>
      <Section title={t('nft.mine')}>
        {hasFailed && (
          <Notice tone="bad" again={readAgain}>
            {nftT('nfts.failed')}
          </Notice>
        )}
        {!nfts && !hasFailed && <GhostTiles label={t('nft.loading')} />}
        {nfts && !hasFailed && tiles.length === 0 && <p className="z-note">{t('nft.none')}</p>}
        {tiles.length > 0 && (
          <NftGrid
            label={t('nft.mine')}
            tiles={tiles}
            onOpen={({ item }) => void check(item.contract, item.tokenId, `${item.collection} ${item.name}`)}
          />
        )}
        {nfts && !withHidden && nfts.hidden.length > 0 && (
          <LinkButton onClick={() => setWithHidden(true)}>
            {t('nft.hidden', { count: nfts.hidden.length })}
          </LinkButton>
        )}
      </Section>
      <More title={t('nft.manual')}>
        <div className="z-group">
          <TextField label={t('nft.contract')} code value={contract} onChange={setContract} />
          <TextField label={t('nft.tokenId')} inputMode="numeric" value={tokenId} onChange={setTokenId} />
          <Button
            disabled={isChecking || contract === '' || tokenId === ''}
            onClick={() => void check(contract, tokenId, `#${tokenId.trim()}`)}
          >
            {t('nft.check')}
          </Button>
        </div>
      </More>
      {problem && <Notice tone="bad">{problem}</Notice>}
    </>
  )
}
