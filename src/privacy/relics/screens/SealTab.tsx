/*
 * Lists those of the account's NFTs that can be sealed and opens the sheet for the one chosen. The
 * filter comes first because the sheet converts address and id without checking them again. The
 * parent is told only if the sheet closes with word that something may have been sealed.
 */
import { useState } from 'react'

import { ArtMark } from '#app/ui/ArtMark.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import type { NftItem } from '#portfolio/nfts/core/nftItem.ts'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'

import { SealSheet } from './SealSheet.tsx'
import { useCdrT } from './texts.ts'

/**
 * The largest uint256 has 78 decimal digits, hence the limit. Digits alone also mean that BigInt
 * can read the id; text such as "12a" would make it throw in the sheet.
 */
const isSealable = ({ chainId, standard, contract, tokenId }: NftItem) =>
  chainId === 'monad' &&
  (standard === 'ERC-721' || standard === 'ERC-1155') &&
  isHexAddress(contract) &&
  /^\d{1,78}$/.test(tokenId)

/** The account's NFTs on Monad, likely spam included: what is spam is only guessed. */
export function SealTab({
  owner,
  nfts,
  onSealed,
}: {
  owner: ConfidentialOwner
  nfts: readonly NftItem[]
  onSealed: () => void
}) {
  const t = useCdrT()
  const [sealing, setSealing] = useState<NftItem>()
  const sealable = nfts.filter(isSealable)
  // An open sheet keeps the tab alive: if the list is refreshed and its last NFT is gone,
  // returning here would take the sheet and its result off the screen.
  if (sealable.length === 0 && !sealing) return <p className="z-text">{t('cdr.seal.none')}</p>
  return (
    <>
      <p className="z-text">{t('cdr.seal.note', { cost: t('cdr.cost') })}</p>
      <Rows>
        {sealable.map((nft) => (
          <Row
            key={`${nft.contract}:${nft.tokenId}`}
            mark={<ArtMark url={nft.image ?? undefined} />}
            name={nft.name}
            note={collectionText(t, nft)}
            go={t('cdr.tab.seal')}
            onClick={() => setSealing(nft)}
          />
        ))}
      </Rows>
      {sealing && (
        <SealSheet
          owner={owner}
          nft={sealing}
          note={collectionText(t, sealing)}
          onClose={(isSealed) => {
            setSealing(undefined)
            if (isSealed) onSealed()
          }}
        />
      )}
    </>
  )
}

/**
 * For an ERC-1155 token the note also says that all units held are sealed, which the name alone
 * wouldn't tell.
 */
const collectionText = (t: ReturnType<typeof useCdrT>, { standard, collection }: NftItem) =>
  standard === 'ERC-1155' ? t('cdr.seal.allHeld', { collection }) : collection
