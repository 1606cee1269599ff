// Every part in every state, for looking. `npm run dev`, then /src/app/ui/gallery/index.html; never shipped.
// ?show=send shows one board; without it they all stand under each other.

import '#app/ui/look.css'
import './gallery.css'

import { createRoot } from 'react-dom/client'

import { Toaster } from '#app/ui/Toaster.tsx'

import { boards } from './boards.tsx'

const place = document.getElementById('root')
const show = new URLSearchParams(location.search).get('show')
const shown = boards.filter(({ id }) => !show || id === show)
if (place) {
  createRoot(place).render(
    <>
      {shown.map(({ id, Board }) => (
        <Board key={id} />
      ))}
      <Toaster />
    </>,
  )
}
