/*
 * Looks up chains for a typed query and adds a chosen one to the person's own networks. A press
 * remembers the chain's number and starts `add`, which looks for a working node before anything is
 * stored. `busy` and the remembered number together mark the row in progress. Good and bad
 * outcomes share one notice, which the next press clears.
 */
import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { SearchField } from '#app/ui/SearchField.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { useRun } from '#app/ui/useRun.ts'
import type { ChainSearchResult } from '#chains/chainDirectory.ts'
import { CHAINS } from '#core/chains/chains.ts'
import { pickWorkingRpc } from '#chains/rpcCheck.ts'

import { useNetworksT } from './texts.ts'
import { useChainSearch } from './useChainSearch.ts'
import { userNetwork } from './userNetwork.ts'

export function ChainSearch() {
  const t = useNetworksT()
  const own = useSettingsStore((settings) => settings.userNetworks)
  const [query, setQuery] = useState('')
  // Isn't reset after a run, so it means something only while `busy` is true.
  const [adding, setAdding] = useState<number>()
  const [said, say] = useState<{ tone: 'good' | 'bad'; text: string }>()
  // An empty list says that nothing was found; without a list neither that line nor any rows
  // appear.
  const { searching, results } = useChainSearch(query)
  const { busy, run } = useRun({
    onStart: () => say(undefined),
    onError: (error) => say({ tone: 'bad', text: humanizeError(error, t('net.search.failed')) }),
  })
  const add = async (found: ChainSearchResult) => {
    const { name, chainId, rpcs } = found
    const check = await pickWorkingRpc(found)
    // Nothing is stored without a working node. The query stays, so the results remain for another
    // try.
    if (!check) return say({ tone: 'bad', text: t('net.search.noRpc', { name, chainId }) })
    // Puts the working node first and keeps the others in their order: of a, b and c with b
    // working, the network gets b, a, c.
    const others = rpcs.filter((rpc) => rpc !== check.url)
    await useSettingsStore
      .getState()
      .addNetwork(userNetwork({ ...found, rpcs: [check.url, ...others] }, check.multicall3))
    // A network without `multicall3` is added as well; only the message differs.
    say({
      tone: 'good',
      text: t(check.multicall3 ? 'net.search.added' : 'net.search.addedNoMulticall', { name }),
    })
    // Reached only after the network is stored.
    setQuery('')
  }
  // The results are the ends of text keys. Progress is asked first, because a chain that was just
  // stored is already in `own` while its run may still be going on. The comparison goes by chain
  // number, so a network counts as present under another name too.
  const stateOf = ({ chainId }: ChainSearchResult) =>
    busy && adding === chainId
      ? 'verifying'
      : [...CHAINS, ...own].some((chain) => chain.chainId === chainId)
        ? 'search.already'
        : 'search.addBtn'
  return (
    <>
      <SearchField label={t('net.search.placeholder')} value={query} onChange={setQuery} />
      {searching && <p className="z-note">{t('net.search.searching')}</p>}
      {results?.length === 0 && <p className="z-note">{t('net.search.none', { query: query.trim() })}</p>}
      {results && results.length > 0 && (
        <Rows>
          {results.map((found) => {
            const state = stateOf(found)
            const press = () => {
              setAdding(found.chainId)
              void run(() => add(found))
            }
            // A row can be pressed only if its chain is new and nothing is running. During a run
            // the other new rows show their label as plain text, which keeps it to one addition at
            // a time.
            return (
              <Row
                key={found.chainId}
                name={
                  <>
                    {found.name} {found.testnet && <Tag>{t('net.testnet')}</Tag>}
                  </>
                }
                note={t('net.search.chainLine', { chainId: found.chainId, symbol: found.symbol })}
                running={state === 'verifying'}
                {...(state === 'search.addBtn' && !busy
                  ? { go: t('net.search.addBtn'), onClick: press }
                  : { under: t(`net.${state}`) })}
              />
            )
          })}
        </Rows>
      )}
      {said && <Notice tone={said.tone}>{said.text}</Notice>}
      <p className="z-note">{t('net.search.note')}</p>
    </>
  )
}
