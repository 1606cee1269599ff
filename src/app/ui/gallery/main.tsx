// Every part in every state, for looking. `npm run dev`, then /src/app/ui/gallery/index.html; never shipped.
// ?show=send shows one board; without it they all stand under each other. ?skin=outrun dresses the page.

import '#app/ui/look.css'
import './gallery.css'

import { createRoot } from 'react-dom/client'

import { normalizeSkinChoice } from '#app/settings/core/skinChoice.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { PageLook } from '#app/ui/skins/PageLook.tsx'
import { Toaster } from '#app/ui/Toaster.tsx'

import { boards } from './boards.tsx'

const place = document.getElementById('root')
const asked = new URLSearchParams(location.search)
const show = asked.get('show')
useSettingsStore.setState({ skin: normalizeSkinChoice({ id: asked.get('skin') }) })
const shown = boards.filter(({ id }) => !show || id === show)
if (place) {
  createRoot(place).render(
    <>
      <PageLook />
      {shown.map(({ id, Board }) => (
        <Board key={id} />
      ))}
      <Toaster />
    </>,
  )
}
