import { sanitizeUntrusted } from '#agent/prompt/framing.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { type Lookup, hasEvmAddress } from './lookup.ts'

const OWN_CHAINS: readonly (readonly [
  label: string,
  field: keyof WalletAccount & `${string}Address`,
  ...names: string[],
])[] = [
  ['Bitcoin', 'bitcoinAddress', 'btc', 'bitcoin'],
  ['Solana', 'solanaAddress', 'sol', 'solana'],
  ['NEAR', 'nearAddress', 'near'],
  ['Monero', 'moneroAddress', 'xmr', 'monero'],
  ['Zcash (transparent)', 'zcashAddress', 'zec', 'zcash'],
  ['Dogecoin', 'dogecoinAddress', 'doge', 'dogecoin'],
  ['Litecoin', 'litecoinAddress', 'ltc', 'litecoin'],
  ['Bitcoin Cash', 'bitcoinCashAddress', 'bch', 'bitcoin cash', 'bitcoincash'],
  ['XRP Ledger', 'xrpAddress', 'xrp', 'ripple', 'xrpl'],
  ['Stellar', 'stellarAddress', 'xlm', 'stellar'],
  ['Tron', 'tronAddress', 'trx', 'tron'],
  ['TON', 'tonAddress', 'ton', 'toncoin', 'the open network', 'the open'],
  ['Sui', 'suiAddress', 'sui'],
  ['Aptos', 'aptosAddress', 'apt', 'aptos'],
]

const COSMOS_ALIASES = new Map(Object.entries({ atom: 'cosmoshub', cosmos: 'cosmoshub', osmo: 'osmosis' }))

const EVM_NAMES =
  `evm eth ethereum mon monad base arb arbitrum op optimism bnb bsc polygon matic pol avax avalanche bera
  berachain sonic hyperevm hype unichain linea scroll blast mantle mode gnosis celo sei opbnb cronos worldchain plume hedera
  robinhood rh arc stable`.split(/\s+/)

export const lookUp: Lookup = ({ chain = '' }, { account }) => {
  const found = addressForChain(account, chain)
  if (!found)
    return `I don't recognise "${sanitizeUntrusted(chain, 40)}" as a chain this wallet has an address on. Ask which chain they mean, or propose the receive tool to show every address with its QR.`
  return found.address
    ? `The user's own ${found.label} address: ${found.address}\nGive it exactly as written. To show a QR, propose the receive tool.`
    : `This account has no ${found.label} address (an imported single key only has the chain it was imported for).`
}

/** The address is empty where the chain is known and the account has none on it. */
export function addressForChain(
  account: WalletAccount | null,
  chain: string,
): { label: string; address: string } | undefined {
  if (!account) return undefined
  const name = chain
    .trim()
    .toLowerCase()
    .replace(/\s+(?:chain|network|mainnet|address)$/, '')
  const own = OWN_CHAINS.find(([, , ...names]) => names.includes(name))
  if (own) return { label: own[0], address: account[own[1]] }

  const cosmos = new Map(Object.entries(account.cosmosAddresses)).get(COSMOS_ALIASES.get(name) ?? name)
  if (cosmos) return { label: name, address: cosmos }

  if (!EVM_NAMES.includes(name)) return undefined
  return hasEvmAddress(account)
    ? { label: 'every EVM chain (Monad, Ethereum, Base, Arbitrum, …)', address: account.evmAddress }
    : { label: 'EVM', address: '' }
}
