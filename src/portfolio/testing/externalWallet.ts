import { onTestFinished, vi } from 'vitest'
import { WebSocket } from 'ws'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import type { ExternalLoad } from '#portfolio/external/loadExternalHoldings.ts'

export async function externalWallet() {
  const { world, account, payer } = await phraseWallet({ real: [], with: ['near'] })
  const { origin, close } = await world.listen()
  onTestFinished(close)
  // Node 20 has none of its own.
  vi.stubGlobal('WebSocket', WebSocket)
  onTestFinished(() => void vi.unstubAllGlobals())
  const midnightUrl = `${origin.replace('http', 'ws')}/x/midnight`
  const load: ExternalLoad = { ...payer, moneroLws: DEFAULT_SETTINGS.moneroLws, midnightUrl }
  const quantus = (await payer.keyring.quantusAccountInfo(account.id)).address
  const cosmos = (id: string) => [id, account.cosmosAddresses[id] ?? ''] as const

  /** The name of the row that it makes, then the arguments of `world.fund`. */
  const money: readonly (readonly [
    name: string,
    network: string,
    to: string,
    amount: string,
    token?: string,
  ])[] = [
    ['Bitcoin', 'bitcoin', account.bitcoinAddress, '0.01234567'],
    ['Dogecoin', 'dogecoin', account.dogecoinAddress, '202'],
    ['Litecoin', 'litecoin', account.litecoinAddress, '3.03'],
    ['Bitcoin Cash', 'bitcoincash', account.bitcoinCashAddress, '0.404'],
    ['Zcash', 'zcash', account.zcashAddress, '0.505'],
    ['Monero', 'monero', account.moneroAddress, '0.606000000001'],
    ['XRP Ledger', 'xrp', account.xrpAddress, '70.7'],
    ['Stellar', 'stellar', account.stellarAddress, '80.8000001'],
    ['Tron', 'tron', account.tronAddress, '90.9'],
    ['Toncoin', 'ton', account.tonAddress, '10.1'],
    ['Sui', 'sui', account.suiAddress, '11.1'],
    ['Aptos', 'aptos', account.aptosAddress, '12.1'],
    ['Midnight', 'midnight', account.midnightAddress, '13.1'],
    ['NEAR Protocol', 'near', account.nearAddress, '14.1'],
    ['Quantus', 'quantus', quantus, '15.1'],
    ['USD Coin · NEAR', 'near', account.nearAddress, '16.1', 'USDC'],
    ['Staked NEAR (Meta Pool) · NEAR', 'near', account.nearAddress, '10', 'stNEAR'],
    ['Cosmos Hub', ...cosmos('cosmoshub'), '17.1'],
    ['Osmosis', ...cosmos('osmosis'), '18.1'],
    ['Celestia', ...cosmos('celestia'), '19.1'],
    ['dYdX', ...cosmos('dydx'), '20.1'],
    ['Injective', ...cosmos('injective'), '21.1'],
    ['Tether USD · Tron', 'tron', account.tronAddress, '22.1', 'USDT'],
    ['USD Coin · Sui', 'sui', account.suiAddress, '23.1', 'USDC'],
    ['USD Coin · Aptos', 'aptos', account.aptosAddress, '24.1', 'USDC'],
    ['Tether USD · TON', 'ton', account.tonAddress, '25.1', 'USDT'],
    ['USD Coin · Osmosis', ...cosmos('osmosis'), '26.1', 'USDC'],
    ['Algorand', 'algorand', account.algorandAddress, '27.1'],
    ['USDC · Algorand', 'algorand', account.algorandAddress, '28.1', 'USDC'],
    ['Algorand · Classic', 'algorand', account.algorandClassicAddress, '29.1'],
    ['Starknet', 'starknet', account.starknetAddress, '30.1'],
  ]
  const fundEverything = async () => {
    for (const [, ...payment] of money) await world.fund(...payment)
  }
  return { world, account, load, money, fundEverything }
}
