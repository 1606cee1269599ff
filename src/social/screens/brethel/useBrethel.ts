import { useCallback, useEffect, useState } from 'react'

import type { Hex } from '#lib/encoding/hex.ts'
import { type Brethel, loadBrethel } from '#social/graph/brethels.ts'
import { type Membership, brethelMembers, brethelMembership } from '#social/graph/members.ts'
import { useSection } from '#social/screens/useSection.ts'

export interface BrethelState {
  /** Absent while it loads, null for an id that is no Brethel's. */
  readonly brethel: Brethel | null | undefined
  /** Of whom the account posts as; absent until it is known. */
  readonly membership: Membership | undefined
  readonly members: readonly Hex[] | undefined
}

/** A group as it stands on chain. What can't be read is left out. */
export function useBrethel(id: Hex): BrethelState & { reload: () => void } {
  const { address } = useSection().writer
  const [brethel, setBrethel] = useState<Brethel | null>()
  const [membership, setMembership] = useState<{ of: Hex; is: Membership | undefined }>()
  const [members, setMembers] = useState<readonly Hex[]>()
  const [asked, setAsked] = useState(0)
  useEffect(() => {
    let wanted = true
    const read = async () => {
      const found = await loadBrethel(id).catch(() => undefined)
      if (!wanted) return
      setBrethel(found ?? null)
      if (!found) return
      await Promise.all([
        address &&
          brethelMembership(found, address)
            .catch(() => undefined)
            .then((is) => wanted && setMembership({ of: address, is })),
        brethelMembers(found)
          .catch(() => [])
          .then((list) => wanted && setMembers(list)),
      ])
    }
    void read()
    return () => {
      wanted = false
    }
  }, [id, address, asked])
  return {
    brethel,
    membership: membership?.of === address ? membership?.is : undefined,
    members,
    reload: useCallback(() => setAsked((count) => count + 1), []),
  }
}
