/*
 * Starts the app in the browser: it looks for a special page at the current address, runs the
 * start-up work and mounts React. A framed page gets a notice in place of the app; otherwise the
 * special page or the gate is shown.
 */
import '#app/ui/look.css'

import { QueryClientProvider } from '@tanstack/react-query'
import { Suspense } from 'react'
import { createRoot } from 'react-dom/client'

import { queryClient } from '#app/storage/queryClient.ts'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'

import { AppGate } from './AppGate.tsx'
import { specialPageAt } from './specialPages.ts'
import { startUp } from './startUp.ts'
import { useBootT } from './texts.ts'

/**
 * Looked up once per load, so a later change of address without a reload doesn't switch pages.
 */
const special = specialPageAt(new URL(location.href))
// The name of the built file holds a hash over everything that it loads.
startUp(import.meta.url, special === undefined)

const place = document.getElementById('root')
if (place)
  createRoot(place).render(
    isFramed() ? (
      <Framed />
    ) : (
      <QueryClientProvider client={queryClient}>
        {special ? (
          <PanelErrorBoundary label="This page">
            <Suspense>
              <special.Page />
            </Suspense>
          </PanelErrorBoundary>
        ) : (
          <AppGate />
        )}
      </QueryClientProvider>
    ),
  )

/** Another site could lay its own buttons over ours. */
function isFramed(): boolean {
  try {
    return window.top !== window.self
  } catch {
    // If the comparison throws, the page counts as framed and the wallet stays hidden.
    return true
  }
}

function Framed() {
  return useBootT()('main.framed')
}
