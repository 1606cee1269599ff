/*
 * Shows collectibles in a list with a detail beside it, followed by rows for artwork and for
 * secrets. The chosen folder is the one piece of state: it marks the current row, names the grid
 * and decides whether the grid is dimmed.
 */
import { useState } from 'react'

import { ArtMark } from '#app/ui/ArtMark.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { HoldToShow } from '#app/ui/HoldToShow.tsx'
import { ListDetail } from '#app/ui/ListDetail.tsx'
import { NftGrid, type NftTile } from '#app/ui/NftGrid.tsx'
import { OneTimeCode } from '#app/ui/OneTimeCode.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'

const nothing = () => undefined
/**
 * The samples include a name too long for its tile, a picture whose data is empty and so can't
 * load, and an item with an icon in place of an image.
 */
const tiles: NftTile[] = [
  {
    id: '1',
    name: 'Night Owl #2041',
    collection: 'Night Owls',
    network: 'Monad',
    imageUrl: '/skins/chog-thumb.webp',
  },
  {
    id: '2',
    name: 'A name too long for its little tile',
    collection: 'Plates',
    network: 'Base',
    imageUrl: '/skins/doge-thumb.webp',
  },
  {
    id: '3',
    name: 'Picture gone',
    collection: 'Slow Orbits',
    network: 'Solana',
    imageUrl: 'data:image/png,',
  },
  { id: '4', name: 'Uncommon sat', collection: 'Rare sats', network: 'Bitcoin', icon: 'gem' },
]

/**
 * The artwork rows take the first three tiles, since the fourth has no imageUrl to hand to
 * ArtMark. Reordering the tiles would change which ones appear there.
 */
export function Library() {
  // Holds the folder's name, or undefined after going back; then the detail is undefined too and
  // the placeholder has its turn. Both folders show the same tiles, and "Likely spam" differs by
  // being dimmed. The check compares with the literal "Yours", so renaming that folder means
  // changing it here, in the list and in the check.
  const [open, setOpen] = useState<string | undefined>('Yours')
  return (
    <Panel wide label="Collectibles">
      <PanelBar title="Collectibles" onClose={nothing} />
      <ListDetail
        list={
          <Rows>
            {['Yours', 'Likely spam'].map((name) => (
              <Row
                key={name}
                icon="folder"
                name={name}
                current={name === open}
                go
                onClick={() => setOpen(name)}
              />
            ))}
          </Rows>
        }
        detail={open && <NftGrid label={open} tiles={tiles} dimmed={open !== 'Yours'} onOpen={nothing} />}
        placeholder={<p className="z-text">Choose a folder.</p>}
        onBack={() => setOpen(undefined)}
      />
      <Rows>
        {tiles.slice(0, 3).map(({ id, name, collection, imageUrl }) => (
          <Row
            key={id}
            mark={<ArtMark url={imageUrl} />}
            name={name}
            note={collection}
            go="Open"
            onClick={nothing}
          />
        ))}
      </Rows>
      <Rows>
        <CopyRow label="Username" value="mara.lind" />
        <HoldToShow label="Password" value="orbit-lemon-quiet-harbor-velvet-drum-pilot" />
        <HoldToShow label="Phone PIN" value="730 216" />
        <OneTimeCode code="482913" secondsLeft={19} periodSeconds={30} />
        <OneTimeCode code="48291375" secondsLeft={2} periodSeconds={60} />
      </Rows>
    </Panel>
  )
}
