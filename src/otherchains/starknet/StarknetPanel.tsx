import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query'
import { useReducer, useState } from 'react'

import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { getStarknetToken } from '#chains/starknet/starknetTokenLookup.ts'
import { looksLikeStarknetAddress } from '#core/chains/starknet/starknetAddressText.ts'
import type { StarknetToken } from '#core/chains/starknet/starknetTokens.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import {
  addStarknetToken,
  removeStarknetToken,
  starknetTokenList,
} from '#portfolio/starknet/starknetTokenList.ts'
import { HoldingSendScreen } from '#send/holding/HoldingSendScreen.tsx'

import { StarknetBar, StarknetHome } from './StarknetHome.tsx'
import { refreshStarknet } from './starknetQueries.ts'
import { StarknetTokenPage } from './StarknetTokenPage.tsx'
import { StarknetTradeSheet, type TradeMode } from './StarknetTradeSheet.tsx'

interface TokenPage {
  token: StarknetToken
  trade?: TradeMode | undefined
}

export function StarknetPanel(props: PanelProps<'starknet'>) {
  const { account, onClose } = props
  const derived = useQuery({
    queryKey: ['starknet-address', account.id],
    queryFn: async () => (await keyring.starknetAccountInfo(account.id)).address,
    enabled: !account.starknetAddress,
    staleTime: Infinity,
  })
  const address = account.starknetAddress || derived.data
  if (address) return <StarknetAccount {...props} address={address} />
  return (
    <Panel label="Starknet" onClose={onClose}>
      <StarknetBar onClose={onClose} />
      <GhostRows />
    </Panel>
  )
}

function StarknetAccount({
  account,
  address,
  token: wanted = '',
  buy,
  onClose,
}: PanelProps<'starknet'> & { address: string }) {
  const queries = useQueryClient()
  const { data: asked } = useQuery({
    queryKey: ['starknet-token', wanted],
    queryFn: looksLikeStarknetAddress(wanted) ? () => getStarknetToken(wanted) : skipToken,
    staleTime: Infinity,
  })
  // The token that was asked for shows when it is found, unless the person has gone elsewhere by then.
  const [chosen, choose] = useState<TokenPage | 'home'>()
  const page = chosen ?? (asked ? { token: asked, trade: buy ? ('buy' as const) : undefined } : 'home')
  const [sending, setSending] = useState<{ token: StarknetToken; raw: bigint }>()
  const [tokens, reread] = useReducer(() => starknetTokenList(address), address, starknetTokenList)
  const track = (token: StarknetToken, isTracked: boolean) => {
    if (isTracked) addStarknetToken(address, token)
    else removeStarknetToken(address, token.address)
    reread()
    void queries.invalidateQueries({ queryKey: ['external-balances', account.id] })
  }
  const send = (token: StarknetToken, raw: bigint) => setSending({ token, raw })

  if (sending)
    return (
      <HoldingSendScreen
        target={{ kind: 'starknet', token: sending.token }}
        account={account}
        max={displayNumber(sending.raw, sending.token.decimals)}
        maxRaw={sending.raw}
        onClose={() => {
          setSending(undefined)
          refreshStarknet(queries, address)
        }}
      />
    )
  if (page === 'home')
    return (
      <StarknetHome
        address={address}
        tokens={tokens}
        onPick={(token) => choose({ token })}
        onSend={send}
        onClose={onClose}
      />
    )
  const { token, trade } = page
  return (
    <>
      <StarknetTokenPage
        address={address}
        token={token}
        tracked={tokens.some((one) => one.address === token.address)}
        onTrack={(isTracked) => track(token, isTracked)}
        onTrade={(mode) => choose({ token, trade: mode })}
        onSend={(raw) => send(token, raw)}
        onBack={() => choose('home')}
        onClose={onClose}
      />
      {trade && (
        <StarknetTradeSheet
          account={account}
          address={address}
          token={token}
          mode={trade}
          onClose={() => {
            choose({ token })
            reread()
            refreshStarknet(queries, address)
          }}
        />
      )}
    </>
  )
}
