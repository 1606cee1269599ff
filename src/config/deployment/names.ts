/** Where readable names are looked up. */
export const names = {
  /** The contract on Ethereum through which every ENS name resolves, whoever keeps its records. */
  ensResolver: '0xeEeEEEeE14D718C2B47D9923Deab1335E144EeEe',
} as const
