import '#app/ui/look.css'

import { QueryClientProvider } from '@tanstack/react-query'
import { createRoot } from 'react-dom/client'

import { queryClient } from '#app/storage/queryClient.ts'

import { AppGate } from './AppGate.tsx'
import { startOutsideData } from './startOutsideData.ts'

// The name of the built file holds a hash over everything that it loads.
startOutsideData(import.meta.url)

const place = document.getElementById('root')
if (place)
  createRoot(place).render(
    <QueryClientProvider client={queryClient}>
      <AppGate />
    </QueryClientProvider>,
  )
