import { useQuery } from '@tanstack/react-query'

import { pollUnlessModal } from '#app/session/modalHolds.ts'
import { brethelInviteTopic, brethelMembersTopic } from '#core/social/records/topics.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type Brethel, loadBrethel } from '#social/graph/brethels.ts'
import { type Membership, brethelMembers, brethelMembership } from '#social/graph/members.ts'
import { useNewUnder } from '#social/screens/useNewUnder.ts'
import { useSection } from '#social/screens/useSection.ts'

export interface BrethelState {
  /** Absent until it is known, null for an id that is no Brethel's. */
  readonly brethel: Brethel | null | undefined
  /** As whom the account posts; absent until it is known. */
  readonly membership: Membership | undefined
  readonly members: readonly Hex[] | undefined
  /** Some of it couldn't be read. */
  readonly isSilent: boolean
}

/** Who leaves takes a record back, and so does who withdraws an invitation: no count tells of it. */
const LEFT_MS = 30_000

export function useBrethel(id: Hex): BrethelState & { reload: () => void } {
  const { address } = useSection().writer
  const found = useQuery({
    queryKey: ['social-brethel', id],
    queryFn: async () => (await loadBrethel(id)) ?? null,
  })
  const brethel = found.data
  const membership = useQuery({
    queryKey: ['social-brethel-membership', id, address],
    queryFn: () => (brethel && address ? brethelMembership(brethel, address) : null),
    enabled: !!brethel && address !== undefined,
    refetchInterval: pollUnlessModal(LEFT_MS),
  })
  const members = useQuery({
    queryKey: ['social-brethel-members', id],
    queryFn: () => (brethel ? brethelMembers(brethel) : []),
    enabled: !!brethel,
    refetchInterval: pollUnlessModal(LEFT_MS),
  })
  const reload = () => {
    if (!brethel) return void found.refetch()
    if (address) void membership.refetch()
    void members.refetch()
  }
  useNewUnder([brethelMembersTopic(id), ...(address ? [brethelInviteTopic(id, address)] : [])], reload)
  return {
    brethel,
    membership: membership.data ?? undefined,
    members: members.data,
    isSilent: [found, membership, members].some(({ isError }) => isError),
    reload,
  }
}
