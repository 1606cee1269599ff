export const names = {
  /** Every ENS name resolves through it, whoever keeps its records. */
  ensResolver: '0xeEeEEEeE14D718C2B47D9923Deab1335E144EeEe',
} as const
