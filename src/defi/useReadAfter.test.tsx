import { QueryClient, QueryClientProvider, useQuery } from '@tanstack/react-query'
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'

import { useAction } from '#app/ui/flow/useAction.ts'
import { unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { useReadAfter } from './useReadAfter.ts'

test('who is refused because an earlier payment has arrived sees what it has bought', async () => {
  let held = 0
  const queries = new QueryClient()
  const { result } = renderHook(
    () => {
      const action = useAction()
      useReadAfter(action, 'pendle')
      return { action, held: useQuery({ queryKey: ['pendle', 'owner'], queryFn: () => held }).data }
    },
    { wrapper: ({ children }) => <QueryClientProvider client={queries}>{children}</QueryClientProvider> },
  )
  await waitFor(() => expect(result.current.held).toBe(0))
  held = 1
  act(() =>
    result.current.action.run(async () => unsent(new UserError('Your last transaction went through.'))),
  )
  await waitFor(() => expect(result.current.held).toBe(1))
  expect(result.current.action.problem).toBe('Your last transaction went through.')
})
