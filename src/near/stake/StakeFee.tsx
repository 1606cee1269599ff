import { useQuery } from '@tanstack/react-query'

import { Facts } from '#app/ui/Facts.tsx'
import { nearFeeFact, nearFeeFor } from '#chains/near/nearFeeFact.tsx'

export function StakeFee({ gas }: { gas: bigint }) {
  const { data: fee } = useQuery({
    queryKey: ['near-fee', String(gas)],
    queryFn: () => nearFeeFor(gas),
  })
  return <Facts facts={nearFeeFact(fee)} />
}
