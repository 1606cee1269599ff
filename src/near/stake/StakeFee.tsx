import { useQuery } from '@tanstack/react-query'

import { Facts } from '#app/ui/Facts.tsx'
import { nearFeeFact, nearFeeFor } from '#chains/near/nearFeeFact.tsx'

/** What the network takes for a call with so much gas. */
export function StakeFee({ gas }: { gas: bigint }) {
  const { data: fee } = useQuery({
    queryKey: ['near-fee', String(gas)],
    queryFn: () => nearFeeFor(gas),
  })
  return <Facts facts={nearFeeFact(fee)} />
}
