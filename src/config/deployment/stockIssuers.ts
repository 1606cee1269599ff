/** Only linked to, never asked. Widely known names, unconfirmed. */
export const stockIssuers = [
  { name: 'xStocks', site: 'https://xstocks.fi' },
  { name: 'Ondo Global Markets', site: 'https://ondo.finance/global-markets' },
  { name: 'Backpack Securities', site: 'https://backpack.exchange' },
  { name: 'PreStocks', site: 'https://prestocks.com' },
  { name: 'Tessera', site: 'https://tessera.pe' },
] as const
