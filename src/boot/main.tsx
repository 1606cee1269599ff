import '#app/ui/look.css'

import { createRoot } from 'react-dom/client'

import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'

import { AppGate } from './AppGate.tsx'
import { specialPageAt } from './specialPages.ts'
import { startUp } from './startUp.ts'
import { useBootT } from './texts.ts'

const WithOutsideData = lazyScreen(() => import('./WithOutsideData.tsx').then((file) => file.WithOutsideData))

const special = specialPageAt(new URL(location.href))
// The name of the built file holds a hash over everything that it loads.
const ready = startUp(import.meta.url, special === undefined)

const place = document.getElementById('root')
if (place)
  createRoot(place).render(
    isFramed() ? (
      <Framed />
    ) : special ? (
      <PanelErrorBoundary label="This page">
        <WithOutsideData>
          <special.Page />
        </WithOutsideData>
      </PanelErrorBoundary>
    ) : (
      <AppGate ready={ready} />
    ),
  )

/** Clickjacking: a site that frames the app could lay its own buttons over ours. */
function isFramed(): boolean {
  try {
    return window.top !== window.self
  } catch {
    return true
  }
}

function Framed() {
  return useBootT()('main.framed')
}
