/*
 * Checks the vault, finds the account's relics and lays them out in tabs, next to those for
 * sealing, receiving and using a relic key. One query gives the relics, found with the account's
 * confidential secret; a second gives the pictures and waits until the first has said that the
 * vault is live. The tabs and sheets change nothing here themselves: they report through
 * callbacks, and these read the data again. The sheet for a move is rendered beside the tabs, not
 * inside them, so a list that changes underneath doesn't unmount it.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { ArtMark } from '#app/ui/ArtMark.tsx'
import { Button } from '#app/ui/Button.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { UnfoldRow } from '#app/ui/trade/UnfoldRow.tsx'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { NftItem } from '#portfolio/nfts/core/nftItem.ts'
import { confidentialV2Keys } from '#privacy/confidential/keys.ts'
import { type HeldRelic, scanRelics } from '#privacy/relics/scanRelics.ts'
import { verifyVault } from '#privacy/relics/vault.ts'

import { HandOverSheet } from './HandOverSheet.tsx'
import { PassSheet } from './PassSheet.tsx'
import { ReceiveCodeView } from './ReceiveCodeView.tsx'
import { ReleaseSheet } from './ReleaseSheet.tsx'
import { fetchRelicArt, showRelic } from './relicArt.ts'
import { RelicKeyView } from './RelicKeyView.tsx'
import { SealTab } from './SealTab.tsx'
import { useCdrT } from './texts.ts'

type Tab = 'relics' | 'seal' | 'receive' | 'key'
type Move = 'release' | 'pass' | 'hand'

/**
 * The keys are the values of Move. All three sheets take the same props, so a single element below
 * can render whichever was chosen; a new move needs an entry here, in Move and in the row's
 * buttons.
 */
const MOVES = { release: ReleaseSheet, pass: PassSheet, hand: HandOverSheet } as const
const ART_FRESH_MS = 60_000

export function OpenVault({
  account,
  nfts,
  onClose,
}: {
  account: WalletAccount
  nfts: readonly NftItem[]
  onClose: () => void
}) {
  const t = useCdrT()
  const common = useCommonT()
  const client = useQueryClient()
  const owner = { account, keyring }
  const [tab, setTab] = useState<Tab>('relics')
  // The relic whose row is unfolded. There is room for one id, so unfolding a second row folds the
  // first.
  const [open, setOpen] = useState<bigint>()
  // Holds the relic itself and not its id, so an open sheet keeps its relic even if a refresh
  // drops that relic from the list.
  const [moving, setMoving] = useState<{ relic: HeldRelic; move: Move }>()

  // Which NFTs are somebody's is what the vault hides, so nothing of it outlives this card.
  const { data, error, refetch } = useQuery({
    queryKey: ['cindreval', account.id],
    // The vault is verified before the keys are asked for: if the check says no, no secret is
    // derived and no scan runs. That result is live: false, which is not the same as data being
    // undefined. The first shows the notice, the second the ghost rows of a read still under way.
    queryFn: async () => {
      if (!(await verifyVault())) return { live: false, relics: [] }
      // Only the relics are kept from the scan. The free slots it also finds are left out, because
      // a receive code looks up its own slot again when it is needed.
      const { secret } = await confidentialV2Keys(owner)
      return { live: true, relics: (await scanRelics(secret)).relics }
    },
    gcTime: 0,
    retry: false,
  })
  // Neither the query key nor the fetch function is given an account or a relic id here; showRelic
  // matches the pictures to the relics afterwards. For a minute the result counts as fresh, so a
  // remount or a return to the window doesn't fetch it again.
  const { data: art } = useQuery({
    queryKey: ['cindreval-vault'],
    queryFn: fetchRelicArt,
    enabled: data?.live === true,
    staleTime: ART_FRESH_MS,
    gcTime: 0,
  })
  // Invalidating overrides the minute of freshness, so a relic sealed seconds ago can still get
  // its picture.
  const refreshArt = () => client.invalidateQueries({ queryKey: ['cindreval-vault'] })
  // A seal or a release changes the relics, the pictures and the account's public NFTs alike, so
  // all three are read again. The key ['nfts'] is a prefix and matches every query whose key
  // begins with it.
  const refresh = () =>
    Promise.all([refetch(), refreshArt(), client.invalidateQueries({ queryKey: ['nfts'] })])
  const rich = (text: string) => renderRichText(text, { b: (words) => <b>{words}</b> })
  // Undefined while nothing is being moved. The capital letter is needed, since JSX would take a
  // lower-case name for an HTML element.
  const Sheet = moving && MOVES[moving.move]

  return (
    <Section
      title="Cindreval"
      aside={
        <Button intent="ghost" onClick={onClose}>
          {common('act.close')}
        </Button>
      }
    >
      <div className="z-group">
        <p className="z-text">{rich(t('cdr.intro'))}</p>
        <p className="z-text">{rich(t('cdr.public'))}</p>
        {error && (
          <Notice tone="bad">
            {humanizeError(error)}{' '}
            <LinkButton onClick={() => void refetch()}>{common('act.retry')}</LinkButton>
          </Notice>
        )}
        {!data && !error && <GhostRows count={2} />}
        {data?.live === false && <Notice icon="info">{t('cdr.notLive')}</Notice>}
        {data?.live && (
          <Tabs
            label={t('cdr.tabs')}
            tabs={(['relics', 'seal', 'receive', 'key'] as const).map((id) => ({
              id,
              text: t(`cdr.tab.${id}`),
            }))}
            open={tab}
            onOpen={setTab}
          >
            {tab === 'relics' && data.relics.length === 0 && <p className="z-text">{t('cdr.relics.none')}</p>}
            {tab === 'relics' && data.relics.length > 0 && (
              <Rows>
                {data.relics.map((relic) => {
                  // The pictures may still be loading or have failed, and art is undefined then.
                  // The relics are listed all the same, as they come from the other query.
                  const { name, note, image } = showRelic(relic, art)
                  return (
                    <UnfoldRow
                      key={String(relic.relicId)}
                      mark={<ArtMark url={image} />}
                      name={name}
                      note={note}
                      wholeNote
                      open={open === relic.relicId}
                      onToggle={(isOpen) => setOpen(isOpen ? relic.relicId : undefined)}
                    >
                      <div className="z-chips">
                        {(['release', 'pass', 'hand'] as const).map((move) => (
                          <Button key={move} intent="ghost" onClick={() => setMoving({ relic, move })}>
                            {t(`cdr.row.${move}`)}
                          </Button>
                        ))}
                      </div>
                    </UnfoldRow>
                  )
                })}
              </Rows>
            )}
            {tab === 'seal' && (
              <SealTab
                owner={owner}
                nfts={nfts}
                onSealed={() => {
                  // The tab changes at once and doesn't wait for the refresh, so the earlier list
                  // can be seen until the new scan is back.
                  setTab('relics')
                  void refresh()
                }}
              />
            )}
            {tab === 'receive' && <ReceiveCodeView owner={owner} />}
            {tab === 'key' && (
              <RelicKeyView
                owner={owner}
                art={art}
                onFound={() => void refreshArt()}
                onTaken={() => void refresh()}
              />
            )}
          </Tabs>
        )}
        {moving && Sheet && (
          <Sheet
            owner={owner}
            relic={moving.relic}
            shown={showRelic(moving.relic, art)}
            onClose={() => {
              // A sheet doesn't say whether anything was moved, so each close reads the data
              // again, a cancelled one too. The row is folded as well, since its relic may be
              // gone.
              setMoving(undefined)
              setOpen(undefined)
              void refresh()
            }}
          />
        )}
      </div>
    </Section>
  )
}
