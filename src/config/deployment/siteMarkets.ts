// Where sites swap and lend on other networks than Monad, as the makers' own packages on npm name it: Uniswap's
// `universal-router-sdk` 5.13 and `sdk-core` 7.22, PancakeSwap's `universal-router-sdk` 1.5, LFJ's `sdk-v2` 3.0, Aave's
// `aave-address-book` 4.44 and Morpho's `morpho-ts` 2.8.

/** How a universal router writes its swaps in Uniswap V4: from 2.1 on with the least price of each hop. */
export type V4Format = '2.0' | '2.1'

interface SiteMarkets {
  /** Routers of Uniswap V2 and LFJ, and universal routers without Uniswap V4: Uniswap's 1.2 and PancakeSwap's. */
  readonly routers: readonly string[]
  /** Universal routers by the format of their swaps in Uniswap V4. */
  readonly v4: Readonly<Partial<Record<V4Format, readonly string[]>>>
  readonly aave?: readonly string[]
  readonly morpho?: string
}

export const SITE_MARKETS: Readonly<Record<string, SiteMarkets>> = {
  ethereum: {
    routers: [
      '0x7a250d5630B4cF539739dF2C5dAcb4c659F2488D',
      '0x3fC91A3afd70395Cd496C647d5a6CC9D4B2b7FAD',
      '0x65b382653f7C31bC0Af67f188122035461ec9C76',
      '0x9A93a421b74F1c5755b83dD2C211614dC419C44b',
    ],
    v4: {
      '2.0': ['0x66a9893cc07d91d95644aedd05d03f95e1dba8af'],
      '2.1': [
        '0x4C82D1fBFe28C977cBB58D8C7FF8FCF9F70a2cCA',
        '0x23617e59A5925b2A4Bf75d73ff6711cD0b29De85',
        '0xab863E752Bf67D8DCDD929EaAe9Be9dc83Fb3BbB',
      ],
    },
    aave: [
      '0x87870Bca3F3fD6335C3F4ce8392D69350B4fA4E2',
      '0x0AA97c284e98396202b6A04024F5E2c65026F3c0',
      '0xAe05Cd22df81871bc7cC2a04BeCfb516bFe332C8',
      '0x4e033931ad43597d96D6bcc25c280717730B58B1',
    ],
    morpho: '0xBBBBBbbBBb9cC5e90e3b3Af64bdAF62C37EEFFCb',
  },
  base: {
    routers: [
      '0x4752ba5dbc23f44d87826276bf6fd6b1c372ad24',
      '0x3fC91A3afd70395Cd496C647d5a6CC9D4B2b7FAD',
      '0xd9C500DfF816a1Da21A48A732d3498Bf09dc9AEB',
    ],
    v4: {
      '2.0': ['0x6ff5693b99212da76ad316178a184ab56d299b43'],
      '2.1': [
        '0xfdf682f51fe81aa4898f0ae2163d8a55c127fbc7',
        '0xd6145b2D3F379919E8CdEda7B97e37c4b2Ca9c40',
        '0xbe2257d1aafbe6b73f67a9ac971c2f0b344bb3c5',
      ],
    },
    aave: ['0xA238Dd80C259a72e81d7e4664a9801593F98d1c5'],
    morpho: '0xBBBBBbbBBb9cC5e90e3b3Af64bdAF62C37EEFFCb',
  },
  arbitrum: {
    routers: [
      '0x4752ba5dbc23f44d87826276bf6fd6b1c372ad24',
      '0x5E325eDA8064b456f4781070C0738d849c824258',
      '0xFE6508f0015C778Bdcc1fB5465bA5ebE224C9912',
      '0xA6598A0160f6392950C7759371b6daC8EeC4F6A2',
      '0x013e138EF6008ae5FDFDE29700e3f2Bc61d21E3a',
    ],
    v4: {
      '2.0': ['0xa51afafe0263b40edaef0df8781ea9aa03e381a3'],
      '2.1': ['0x8B844f885672f333Bc0042cB669255f93a4C1E6b', '0x2d01411773c8C24805306E89A41F7855C3c4Fe65'],
    },
    aave: ['0x794a61358D6845594F94dc1DB02A252b5b4814aD'],
    morpho: '0x6c247b1F6182318877311737BaC0844bAa518F5e',
  },
  optimism: {
    routers: ['0x4a7b5da61326a6379179b40d00f57e5bbdc962c2', '0xCb1355ff08Ab38bBCE60111F1bb2B784bE25D7e8'],
    v4: {
      '2.0': ['0x851116d9223fabed8e56c0e6b8ad0c31d98b3507'],
      '2.1': ['0x8B844f885672f333Bc0042cB669255f93a4C1E6b', '0xC09255D86DB563cBc11C2fCf4a0C512e160111B4'],
    },
    aave: ['0x794a61358D6845594F94dc1DB02A252b5b4814aD'],
    morpho: '0xce95AfbB8EA029495c66020883F87aaE8864AF92',
  },
  bnb: {
    routers: [
      '0x4752ba5dbc23f44d87826276bf6fd6b1c372ad24',
      '0x4Dae2f939ACf50408e13d58534Ff8c2776d45265',
      '0xd9C500DfF816a1Da21A48A732d3498Bf09dc9AEB',
      '0xb4315e873dBcf96Ffd0acd8EA43f689D8c20fB30',
    ],
    v4: {
      '2.0': ['0x1906c1d672b88cd1b9ac7593301ca990f94eae07'],
      '2.1': ['0x8B844f885672f333Bc0042cB669255f93a4C1E6b', '0xDc264714F68d84CF29BC605589405E78bDBE7C9f'],
    },
    aave: ['0x6807dc923806fE8Fd134338EABCA509979a7e0cB'],
    morpho: '0x01b0Bd309AA75547f7a37Ad7B1219A898E67a83a',
  },
  polygon: {
    routers: ['0xedf6066a2b290c185783862c7f4776a2c8077ad1', '0xec7BE89e9d109e7e3Fec59c222CF297125FEFda2'],
    v4: {
      '2.0': ['0x1095692a6237d83c6a72f3f5efedb9a670c49223'],
      '2.1': ['0x8B844f885672f333Bc0042cB669255f93a4C1E6b', '0xDc264714F68d84CF29BC605589405E78bDBE7C9f'],
    },
    aave: ['0x794a61358D6845594F94dc1DB02A252b5b4814aD'],
    morpho: '0x1bF0c2541F820E775182832f06c0B7Fc27A25f67',
  },
  avalanche: {
    routers: [
      '0x4752ba5dbc23f44d87826276bf6fd6b1c372ad24',
      '0x4Dae2f939ACf50408e13d58534Ff8c2776d45265',
      '0xb4315e873dBcf96Ffd0acd8EA43f689D8c20fB30',
      '0x18556DA13313f3532c54711497A8FedAC273220E',
    ],
    v4: {
      '2.0': ['0x94b75331ae8d42c1b61065089b7d48fe14aa73b7'],
      '2.1': ['0x8B844f885672f333Bc0042cB669255f93a4C1E6b', '0x661E93cca42AfacB172121EF892830cA3b70F08d'],
    },
    aave: ['0x794a61358D6845594F94dc1DB02A252b5b4814aD'],
  },
  unichain: {
    routers: ['0x284f11109359a7e1306c3e447ef14d38400063ff'],
    v4: {
      '2.0': ['0xef740bf23acae26f6492b10de645d6b98dc8eaf3'],
      '2.1': ['0xFdf682F51FE81Aa4898F0AE2163d8A55c127fbC7', '0xD1b797D92d87B688193A2B976eFc8D577D204343'],
    },
    morpho: '0x8f5ae9CddB9f68de460C77730b018Ae7E04a140A',
  },
  linea: {
    routers: ['0x8702463e73f74d0b6765abceb314ef07acb92650', '0xFE6508f0015C778Bdcc1fB5465bA5ebE224C9912'],
    v4: {
      '2.0': ['0x661e93cca42afacb172121ef892830ca3b70f08d'],
      '2.1': ['0x8B844f885672f333Bc0042cB669255f93a4C1E6b', '0xDc264714F68d84CF29BC605589405E78bDBE7C9f'],
    },
    aave: ['0xc47b8C00b0f69a36fa203Ffeac0334874574a8Ac'],
    morpho: '0x6B0D716aC0A45536172308e08fC2C40387262c9F',
  },
  robinhood: {
    routers: ['0x89e5db8b5aa49aa85ac63f691524311aeb649eba'],
    v4: {
      '2.1': ['0x8876789976decbfcbbbe364623c63652db8c0904', '0x204FAca1764B154221e35c0d20aBb3c525710498'],
    },
    morpho: '0x9D53d5E3bd5E8d4Cbfa6DB1ca238AEA02E651010',
  },
}
