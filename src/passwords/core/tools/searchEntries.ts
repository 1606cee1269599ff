import type { Entry } from '#passwords/core/records/entry.ts'

/** Made once for each item, not for each key press. */
const searchTexts = new WeakMap<Entry, string>()

/** The items whose title, username, addresses or tags contain the text, in their order. Never looks at a secret. */
export function searchEntries<Item extends { readonly entry: Entry }>(
  items: readonly Item[],
  typed: string,
): Item[] {
  const wanted = typed.trim().toLowerCase()
  return items.filter(({ entry }) => searchText(entry).includes(wanted))
}

function searchText(entry: Entry): string {
  let text = searchTexts.get(entry)
  if (text === undefined) {
    text = [entry.title, entry.username, ...entry.urls, ...entry.tags].join('\n').toLowerCase()
    searchTexts.set(entry, text)
  }
  return text
}
