import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'

import { usePqAddress } from './usePqAddress.ts'

const ADDRESS = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

test('a form that can’t use the post-quantum address doesn’t get it from another form’s question', () => {
  const client = new QueryClient()
  client.setQueryData(['pq-address', 'monad', 'mine'], ADDRESS)
  const { result, rerender } = renderHook(
    (isWanted: boolean) => usePqAddress({ id: 'mine', kind: 'hd' }, 'monad', isWanted),
    {
      initialProps: true,
      wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider>,
    },
  )
  expect(result.current).toBe(ADDRESS)
  rerender(false)
  expect(result.current).toBeUndefined()
})
