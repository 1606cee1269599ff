import { useIsFetching, useQuery, type UseQueryResult } from '@tanstack/react-query'
import { useState } from 'react'

export interface Venue<Held> {
  readonly name: string
  readonly held: Held | undefined
  /** "unreadable" also when only a part is missing: `held` then has the rest. */
  readonly state: 'reading' | 'read' | 'unreadable'
  readonly readAgain: () => void
}

const VENUES = 'venue-positions'

/** Read once for each opening, apart from every other venue. Nothing is kept: an old health factor would mislead. */
export function useVenue<Held>(
  name: string,
  owner: string,
  read: () => Promise<Held>,
  isWhole?: (held: Held) => boolean,
): Venue<Held> {
  const query = useQuery({
    queryKey: [VENUES, name, owner],
    queryFn: read,
    gcTime: 0,
    staleTime: Infinity,
    retry: false,
    networkMode: 'always',
  })
  return venueOf(name, query, isWhole)
}

export function useVenuesAnswered(): boolean {
  const isReading = useIsFetching({ queryKey: [VENUES] }) > 0
  const [hasBegun, setBegun] = useState(false)
  if (isReading && !hasBegun) setBegun(true)
  return hasBegun && !isReading
}

export function venueOf<Held>(
  name: string,
  { data, isError, isFetching, refetch }: UseQueryResult<Held>,
  isWhole: (held: Held) => boolean = () => true,
): Venue<Held> {
  const isRead = data !== undefined && !isError && isWhole(data)
  const isWaiting = isFetching || (data === undefined && !isError)
  const state = isRead ? 'read' : isWaiting ? 'reading' : 'unreadable'
  return { name, held: data, state, readAgain: () => void refetch() }
}
