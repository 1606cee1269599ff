/** A name out of foreign data, such as a field's, cut so that it can stand in one of our sentences and can't become one. */
export function identifierText(name: string): string {
  return name.replace(/\W/g, '').slice(0, 24)
}
