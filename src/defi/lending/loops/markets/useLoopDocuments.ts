import { useQuery } from '@tanstack/react-query'

import { appOrigin } from '#config/deployment/profile.ts'

import { fetchLoopHistory, fetchLoopSnapshot } from './fetchLoopDocuments.ts'

export const useLoopSnapshot = (origin = appOrigin) =>
  useQuery({
    queryKey: ['loops', 'snapshot', origin],
    queryFn: () => fetchLoopSnapshot(origin),
    refetchInterval: 90_000,
    staleTime: 60_000,
    networkMode: 'always',
  })

export const useLoopHistory = (origin = appOrigin) =>
  useQuery({
    queryKey: ['loops', 'history', origin],
    queryFn: () => fetchLoopHistory(origin),
    staleTime: 600_000,
  })
