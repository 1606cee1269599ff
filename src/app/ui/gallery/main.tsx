// Every part in every state, for looking. `npm run dev`, then /src/app/ui/gallery/index.html; never shipped.
// ?show=flow is one board, &lang=ja another language, &scale=1.3 larger text.

import '#app/ui/look.css'
import './gallery.css'

import { createRoot } from 'react-dom/client'

import { useLocaleStore, type Locale } from '#app/i18n/defineDictionary.ts'
import { Toaster } from '#app/ui/Toaster.tsx'

import { boards } from './boards.tsx'

const place = document.getElementById('root')
const wish = new URLSearchParams(location.search)
const show = wish.get('show')
const Board = show ? boards[show] : undefined
const page = document.documentElement

const locale = wish.get('lang')
if (locale) void useLocaleStore.getState().setLocale(locale as Locale)
const scale = wish.get('scale')
if (scale) {
  page.dataset['textScale'] = scale
  page.style.setProperty('--text-scale', scale)
}
if (place) {
  createRoot(place).render(
    <>
      {Board ? (
        <Board />
      ) : (
        <nav className="gallery">
          {Object.keys(boards).map((id) => (
            <a key={id} href={`?show=${id}`}>
              {id}
            </a>
          ))}
        </nav>
      )}
      <Toaster />
    </>,
  )
}
