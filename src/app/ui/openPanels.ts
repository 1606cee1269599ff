import { setOrRemove } from './skins/setOrRemove.ts'

const open: string[] = []

/** Sets `data-panel-open` on the page until the returned function is called. */
export function pushOpenPanel(id: string): () => void {
  open.push(id)
  mark()
  let held = true
  return () => {
    if (!held) return
    held = false
    open.splice(open.lastIndexOf(id), 1)
    mark()
  }
}

function mark(): void {
  setOrRemove(document.documentElement.dataset, 'panelOpen', open.at(-1))
}
