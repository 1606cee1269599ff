import { useQuery } from '@tanstack/react-query'

import { appOrigin } from '#config/deployment/profile.ts'

import { fetchLoopHistory, fetchLoopSnapshot } from './fetchLoopDocuments.ts'

export const useLoopSnapshot = () =>
  useQuery({
    queryKey: ['loops', 'snapshot'],
    queryFn: () => fetchLoopSnapshot(appOrigin),
    refetchInterval: 90_000,
    staleTime: 60_000,
    networkMode: 'always',
  })

export const useLoopHistory = () =>
  useQuery({
    queryKey: ['loops', 'history'],
    queryFn: () => fetchLoopHistory(appOrigin),
    staleTime: 600_000,
  })
