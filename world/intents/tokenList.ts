/*
 * Holds the assets that the intents network trades and serves them with prices at `/v0/tokens`.
 * Small builders fill in what rows have in common, and the rows are fixed when the module loads,
 * while prices are looked up per request. Quotes find both sides of a swap here by `assetId`, so
 * ids have to be unique.
 */
import { TOKENS } from '#world/evm/tokens.ts'
import type { Market } from '#world/market/table.ts'
import type { Asset } from '#world/routes/assets.ts'
import type { Service } from '#world/service.ts'
import { MINTS } from '#world/solana/mints.ts'

/**
 * `blockchain` is the name used towards clients, `network` the key of the world's own chain: `eth`
 * and `ethereum`.
 */
export interface Listed extends Asset {
  assetId: string
  blockchain: string
}

/**
 * Without an `address` the row means the chain's native coin, and deposits are read accordingly.
 * `btc` gives the id `nep141:btc.omft.near`.
 */
const coin = (
  blockchain: string,
  network: string,
  symbol: string,
  decimals: number,
  assetId = `nep141:${blockchain}.omft.near`,
): Listed => ({ assetId, blockchain, network, symbol, decimals })

/**
 * 42 characters hold a whole EVM address; a longer one, such as Sui's, is cut, but just in the id.
 * `address` keeps its length and case, which matter on Tron and Solana.
 */
const token = (
  blockchain: string,
  network: string,
  symbol: string,
  address: string,
  assetId = `nep141:${blockchain}-${address.slice(0, 42).toLowerCase()}.omft.near`,
): Listed => ({ assetId, blockchain, network, symbol, decimals: 6, address })

/**
 * An `assetId` left undefined lets the default of `token` apply.
 */
const onEvm = (blockchain: string, network: string, symbol: string, assetId?: string) =>
  token(blockchain, network, symbol, addressIn(TOKENS[network], symbol).toLowerCase(), assetId)
const onNear = (symbol: string, id: string) => token('near', 'near', symbol, id, `nep141:${id}`)
/**
 * The symbol must be spelled as in the table: no match gives an empty string, not an error.
 */
const addressIn = (places: readonly { symbol: string; address: string }[] | undefined, symbol: string) =>
  places?.find((one) => one.symbol === symbol)?.address ?? ''

const MONAD = 'nep245:v2_1.omni.hot.tg:143_'

/** What the intents network trades. Its tokens all have six decimals. */
export const LISTED: readonly Listed[] = [
  { ...coin('near', 'near', 'NEAR', 24, 'nep141:wrap.near'), address: 'wrap.near' },
  onNear('USDC', '17208628f84f5d6ad33f0da3bbbeb27ffcb398eac501a31bd6ad2011e36133a1'),
  onNear('USDT', 'usdt.tether-token.near'),
  coin('monad', 'monad', 'MON', 18, `${MONAD}11111111111111111111`),
  onEvm('monad', 'monad', 'USDC', `${MONAD}2dmLwYWkCQKyTjeUPAsGJuiVLbFx`),
  onEvm('monad', 'monad', 'USDT0', `${MONAD}4EJiJxSALvGoTZbnc8K7Ft9533et`),
  coin('eth', 'ethereum', 'ETH', 18),
  onEvm('eth', 'ethereum', 'USDC'),
  onEvm('eth', 'ethereum', 'USDT'),
  coin('base', 'base', 'ETH', 18),
  onEvm('base', 'base', 'USDC'),
  coin('sol', 'solana', 'SOL', 9),
  token('sol', 'solana', 'USDC', addressIn(MINTS, 'USDC')),
  coin('btc', 'bitcoin', 'BTC', 8),
  coin('zec', 'zcash', 'ZEC', 8),
  coin('ltc', 'litecoin', 'LTC', 8),
  coin('doge', 'dogecoin', 'DOGE', 8),
  coin('bch', 'bitcoincash', 'BCH', 8),
  coin('xrp', 'xrp', 'XRP', 6),
  coin('stellar', 'stellar', 'XLM', 7),
  coin('tron', 'tron', 'TRX', 6),
  token('tron', 'tron', 'USDT', 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t'),
  coin('ton', 'ton', 'TON', 9),
  coin('sui', 'sui', 'SUI', 9),
  token(
    'sui',
    'sui',
    'USDC',
    '0xdba34672e30cb065b1f93e3ab55318768fd6fef66c15942c9f7cb846e2f900e7::usdc::USDC',
  ),
  coin('aptos', 'aptos', 'APT', 8),
  coin('qtc', 'quantus', 'QTC', 12),
  coin('starknet', 'starknet', 'STRK', 18),
]

/** Every wallet reads the list, so every world has it; quotes come with the feature "intents". */
export function tokenList(market: Market): Service {
  return ({ path }) => {
    if (path !== '/v0/tokens') return undefined
    // Wrapped NEAR is renamed here and not in its row, because the price is looked up under
    // `NEAR`. An asset without a price is listed at 0, and native coins have no `contractAddress`,
    // as JSON drops undefined.
    return Response.json(
      LISTED.map(({ assetId, blockchain, symbol, decimals, address }) => ({
        assetId,
        blockchain,
        symbol: address === 'wrap.near' ? 'wNEAR' : symbol,
        decimals,
        price: market.usd(symbol) ?? 0,
        priceUpdatedAt: new Date(market.now()).toISOString(),
        contractAddress: address,
      })),
    )
  }
}
