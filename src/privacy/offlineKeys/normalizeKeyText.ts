/** People type keys in groups and capitals. */
export function normalizeKeyText(text: string): string {
  return text.toLowerCase().replaceAll(/\s+/g, '')
}
