/// <reference lib="dom" />
// What a site's own code brings along. The extension's journey loads it into its page.

import { NearConnector } from '@hot-labs/near-connect'
import {
  connect,
  createConfig,
  disconnect,
  getConnectors,
  injected,
  sendCalls,
  unstable_connector,
} from '@wagmi/core'
import { type Address, parseEther } from 'viem'
import { monad } from 'viem/chains'

const config = createConfig({
  chains: [monad],
  transports: { [monad.id]: unstable_connector(injected) },
})
const zelvar = () => {
  const connector = getConnectors(config).find(({ name }) => name === 'ZELVAR')
  if (!connector) throw new Error('The wallet was not announced.')
  return connector
}

export const connectEvm = async () => (await connect(config, { connector: zelvar() })).accounts
/** Wallets without batches get single transactions. */
export const pay = async (to: Address, mon: string) =>
  (await sendCalls(config, { calls: [{ to, value: parseEther(mon) }], experimental_fallback: true })).id
export const disconnectEvm = () => disconnect(config)

const connector = new NearConnector({ manifest: { wallets: [], version: '1.0.0' } })
export const connectNear = () => connector.connect({ walletId: 'zelvar' })
