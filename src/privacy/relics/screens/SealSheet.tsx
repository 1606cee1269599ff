/*
 * Seals one NFT after a review. The plan step gathers what the review shows and what the sealing
 * needs: the token, its amount and the network fee. The act step then works from that same plan,
 * so what is sent follows what was confirmed. The token's address and id must be well formed,
 * since both are converted without a check here; the tab that opens this sheet filters for that.
 */
import { getAddress } from 'viem'

import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import type { NftItem } from '#portfolio/nfts/core/nftItem.ts'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import { affordableFee } from '#privacy/confidential/contracts/affordableFee.ts'
import { assertHeld, heldUnits, type SealableToken, type Sealed, sealNft } from '#privacy/relics/sealNft.ts'
import { verifiedVault } from '#privacy/relics/vault.ts'

import { RelicRow } from './RelicRow.tsx'
import { useCdrT } from './texts.ts'
import { vaultFacts } from './vaultFacts.ts'

interface SealPlan {
  readonly token: SealableToken
  readonly networkFee: bigint | undefined
}

/**
 * The gas that the network fee is reckoned from. At a price of 100 gwei it would come to 0.04 MON.
 */
const SEAL_GAS = 400_000n

/** Puts an NFT into the vault; of an ERC-1155 token all that the account has. */
export function SealSheet({
  owner,
  nft,
  note,
  onClose,
}: {
  owner: ConfidentialOwner
  nft: NftItem
  note: string
  /**
   * True for each ending except unsent, so an ending short of a clear success counts too, as the
   * NFT may have moved. False when the sheet is closed before the flow has ended.
   */
  onClose: (isSealed: boolean) => void
}) {
  const t = useCdrT()
  const address = owner.account.evmAddress
  const flow = useFlow<SealPlan, Sealed>({
    atOnce: true,
    // The steps run in order, and a throw in one stops the rest: the vault is verified before
    // anything is read for the token. The amount is read now and not taken from the NFT list,
    // which may be older; for an ERC-721 token it stays undefined.
    plan: async () => {
      await verifiedVault()
      const one = { collection: getAddress(nft.contract), id: BigInt(nft.tokenId) }
      const amount = nft.standard === 'ERC-1155' ? await heldUnits(address, one) : undefined
      const token = { ...one, amount }
      await assertHeld(address, token)
      return { token, networkFee: await affordableFee(address, { gas: SEAL_GAS }) }
    },
    // The planned fee is passed on as mostFee, which ties the sending to the figure shown in the
    // review.
    act: (plan, onProgress) =>
      sealNft({ ...owner, intent: plan, mostFee: plan.networkFee, onProgress }, plan.token),
  })
  return (
    <ActionSheet
      flow={flow}
      onClose={() => onClose(flow.now.at === 'ended' && flow.now.ending.is !== 'unsent')}
      form={{ title: t('cdr.check.title'), button: t('cdr.seal.go') }}
      review={({ networkFee }) => ({
        title: t('cdr.check.title'),
        text: t('cdr.seal.confirm', { cost: t('cdr.cost') }),
        children: <RelicRow shown={{ name: nft.name, note, image: nft.image ?? undefined }} />,
        facts: vaultFacts(0n, networkFee),
        button: t('cdr.seal.go'),
        doing: t('cdr.busy.sealing'),
      })}
      done={({ relic }) => ({
        title: t('cdr.done.sealed', { name: nft.name }),
        text: t('cdr.done.sealedNo', { id: relic.relicId }),
      })}
      receiptUrl={(hash) => transactionPage('monad', hash)}
    />
  )
}
