import type { Address } from 'viem'

export const ESCROW: Address = '0x777777779d229cdF3110e9de47943791c26300Ef'
export const ORCHESTRATOR: Address = '0x014025fDE093f8701d86e9f38e2C3a9b779cb5c7'
export const POLICY: Address = '0x389Cd9bA91FfFcd83d267B241E975541892759Ce'

/** The feeds that Peer's client reads, and the dollars that one unit is worth. The yuan's is Ethereum's feed registry. */
export const FEEDS: readonly (readonly [code: string, usd: number, network: string, feed: Address])[] = [
  ['AUD', 0.66, 'base', '0x46e51b8ca41d709928eda9ae43e42193e6cdf229'],
  ['CAD', 0.72, 'base', '0xa840145f87572e82519d578b1f36340368a25d5d'],
  ['CHF', 1.21, 'base', '0x3a1d6444fb6a402470098e23dad0b7e86e14252f'],
  ['EUR', 1.16, 'base', '0xc91d87e81fab8f93699ecf7ee9b44d11e1d53f0f'],
  ['GBP', 1.33, 'base', '0xccea6576904c118037695eb71195a5425e69fa15'],
  ['IDR', 0.00006, 'base', '0x05a6cf213ecc5501a11a08ebefa4a8a60313ef97'],
  ['MXN', 0.054, 'base', '0x9e8ee77c76d4fa41306056d1c3196af5da1600bd'],
  ['NZD', 0.58, 'base', '0x06bdfe07e71c476157fc025d3ccd4bbe08e83ef9'],
  ['PHP', 0.017, 'base', '0x0396000dc82bfaee746a9ac6dc69dad3223ca9c6'],
  ['SGD', 0.77, 'base', '0x81575495532fb311efc5c993b612564274f0949b'],
  ['TRY', 0.023, 'base', '0x29413773e7cd4dfd6ad89a50887877b88a6c592c'],
  ['ZAR', 0.057, 'base', '0x2ecc8a8b370fc6a217166b2782a35339bebee98b'],
  ['CNY', 0.14, 'ethereum', '0x47Fb2585D2C56Fe188D0E6ec628a38b74fCeeeDf'],
]
