// Every part in every state, for looking. `npm run dev`, then /src/app/ui/gallery/index.html; never shipped.
// ?show=flow is one board, &skin=outrun another skin, &lang=ja another language, &scale=1.3 larger text.

import '#app/ui/look.css'
import './gallery.css'

import { useEffect } from 'react'
import { createRoot } from 'react-dom/client'

import { useLocaleStore, type Locale } from '#app/i18n/defineDictionary.ts'
import { normalizeSkinChoice } from '#app/settings/core/skinChoice.ts'
import { SKINS } from '#app/settings/core/skins.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { PageLook } from '#app/ui/skins/PageLook.tsx'
import { Toaster } from '#app/ui/Toaster.tsx'

import { boards } from './boards.tsx'

const wish = new URLSearchParams(location.search)
const show = wish.get('show')
/**
 * Without a name, or with one such as `abc` that has no board, this is undefined and the table of
 * contents is drawn instead.
 */
const Board = show ? boards[show] : undefined

function Gallery() {
  useEffect(() => {
    // The value goes into the custom property as it was written. Without one, the style sheets
    // decide.
    const scale = wish.get('scale')
    if (scale) document.documentElement.style.setProperty('--text-scale', scale)
  }, [])
  return (
    <>
      <PageLook />
      {Board ? <Board /> : <Contents />}
      <Toaster />
    </>
  )
}

/**
 * One row for a skin, with `mode` before the others, and one link for a board. A link carries only
 * show and skin, so lang and scale are gone after a click.
 */
function Contents() {
  return (
    <table className="gallery__contents">
      <tbody>
        {['mode', ...SKINS.map(({ id }) => id)].map((skin) => (
          <tr key={skin}>
            <th>{skin}</th>
            {Object.keys(boards).map((id) => (
              <td key={id}>
                <a href={`?show=${id}&skin=${skin}`}>{id}</a>
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  )
}

// Set before the first render, so that the page is drawn with the wished skin from the start.
// Without ?skin the id is null, and that goes through normalizeSkinChoice too.
useSettingsStore.setState({ skin: normalizeSkinChoice({ id: wish.get('skin') }) })
const locale = wish.get('lang')
// Not awaited: the page is rendered without waiting for the language.
if (locale) void useLocaleStore.getState().setLocale(locale as Locale)
const place = document.getElementById('root')
if (place) createRoot(place).render(<Gallery />)
