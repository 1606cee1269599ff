import { sha256 } from '@noble/hashes/sha2.js'
import { bech32, bech32m, createBase58check } from '@scure/base'

/** What tells the coins of Bitcoin's family apart. */
export interface Coin {
  id: string
  title: string
  symbol: string
  /** Its name at the explorer that serves them all. */
  slug: string
  blockMs: number
  firstBlock: number
  /** Version bytes of the addresses of keys and scripts, as hex. */
  key: string
  script: string
  /** What native segwit addresses start with. */
  segwit?: string
  /** Bitcoin Cash writes its own addresses. */
  cash?: boolean
  /** Smaller outputs are not passed on. */
  dust: bigint
}

export const COINS = {
  bitcoin: {
    id: 'bitcoin',
    title: 'Bitcoin',
    symbol: 'BTC',
    slug: 'bitcoin',
    blockMs: 600_000,
    firstBlock: 930_000,
    key: '00',
    script: '05',
    segwit: 'bc',
    dust: 294n,
  },
  testnet4: {
    id: 'bitcoin-testnet4',
    title: 'Bitcoin testnet4',
    symbol: 'tBTC',
    slug: 'bitcoin-testnet4',
    blockMs: 600_000,
    firstBlock: 120_000,
    key: '6f',
    script: 'c4',
    segwit: 'tb',
    dust: 294n,
  },
  litecoin: {
    id: 'litecoin',
    title: 'Litecoin',
    symbol: 'LTC',
    slug: 'litecoin',
    blockMs: 150_000,
    firstBlock: 3_010_000,
    key: '30',
    script: '32',
    segwit: 'ltc',
    dust: 294n,
  },
  dogecoin: {
    id: 'dogecoin',
    title: 'Dogecoin',
    symbol: 'DOGE',
    slug: 'dogecoin',
    blockMs: 60_000,
    firstBlock: 5_990_000,
    key: '1e',
    script: '16',
    dust: 1_000_000n,
  },
  bitcoincash: {
    id: 'bitcoincash',
    title: 'Bitcoin Cash',
    symbol: 'BCH',
    slug: 'bitcoin-cash',
    blockMs: 600_000,
    firstBlock: 930_000,
    key: '00',
    script: '05',
    cash: true,
    dust: 546n,
  },
  zcash: {
    id: 'zcash',
    title: 'Zcash',
    symbol: 'ZEC',
    slug: 'zcash',
    blockMs: 75_000,
    firstBlock: 3_440_000,
    key: '1cb8',
    script: '1cbd',
    dust: 54n,
  },
} as const satisfies Record<string, Coin>

const base58check = createBase58check(sha256)

/** The script that an address stands for, as hex; nothing for what is no address of this coin. */
export function scriptOf(coin: Coin, address: string): string | undefined {
  try {
    if (coin.segwit && address.toLowerCase().startsWith(`${coin.segwit}1`))
      return witness(address.toLowerCase())
    if (coin.cash && !/^[13]/.test(address)) return cash(address)
    const payload = Buffer.from(base58check.decode(address)).toString('hex')
    const hash = payload.slice(-40)
    if (payload === coin.key + hash) return toKey(hash)
    return payload === coin.script + hash ? toScript(hash) : undefined
  } catch {
    return undefined
  }
}

/** The address of a script, for those that have one. Bitcoin Cash's explorers also take the old form. */
export function addressOf(coin: Coin, script: string): string | undefined {
  const old = (prefix: string, hash: string) =>
    base58check.encode(new Uint8Array(Buffer.from(prefix + hash, 'hex')))
  if (/^76a914.{40}88ac$/.test(script)) return old(coin.key, script.slice(6, 46))
  if (/^a914.{40}87$/.test(script)) return old(coin.script, script.slice(4, 44))
  const [, version, program] = /^(00|51)(?:14|20)(.+)$/.exec(script) ?? []
  if (!coin.segwit || !program) return undefined
  const code = version === '00' ? bech32 : bech32m
  const words = code.toWords(new Uint8Array(Buffer.from(program, 'hex')))
  return code.encode(coin.segwit, [version === '00' ? 0 : 1, ...words])
}

export const toKey = (hash: string) => `76a914${hash}88ac`
const toScript = (hash: string) => `a914${hash}87`

function witness(address: string): string {
  const code = /^[a-z]+1q/.test(address) ? bech32 : bech32m
  const [version = 0, ...words] = code.decode(address as `${string}1${string}`).words
  const program = Buffer.from(code.fromWords(words))
  return `${version === 0 ? '00' : (0x50 + version).toString(16)}${program.length.toString(16)}${program.toString('hex')}`
}

const LETTERS = 'qpzry9x8gf2tvdw0s3jn54khce6mua7l'

/** One byte that says key or script, twenty of hash, then forty bits of checksum, which addresses from the wallet pass anyway. */
function cash(address: string): string {
  const words = [...address.toLowerCase().replace('bitcoincash:', '')].map((one) => LETTERS.indexOf(one))
  const [kind, ...hash] = bech32.fromWords(words.slice(0, -8))
  const hex = Buffer.from(hash).toString('hex')
  return kind === 0 ? toKey(hex) : toScript(hex)
}
