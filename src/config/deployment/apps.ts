/** The widely known public hosts, unconfirmed. */
export const appUrls = {
  kuru: 'https://www.kuru.io',
  uniswap: 'https://app.uniswap.org',
  kintsu: 'https://kintsu.xyz',
  apriori: 'https://www.apr.io',
  curvance: 'https://app.curvance.com',
  morpho: 'https://app.morpho.org',
  perpl: 'https://perpl.xyz',
  nadFun: 'https://nad.fun',
  openSea: 'https://opensea.io',
  monadVision: 'https://monadvision.com',

  nearIntents: 'https://near-intents.org',
  rheaDex: 'https://dex.rhea.finance',
  rheaLending: 'https://lending.rhea.finance',
  metaPool: 'https://www.metapool.app',
  memeCooking: 'https://meme.cooking',
  nearBlocks: 'https://nearblocks.io',
} as const
