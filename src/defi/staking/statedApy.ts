import type { StakeOption } from './core/stakeOptions.ts'
import { stakeT } from './texts.ts'

export const statedApy = ({ apy }: StakeOption): string =>
  apy === 'varies' ? stakeT('stake.apyVaries') : apy
