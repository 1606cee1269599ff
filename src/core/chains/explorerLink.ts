/** `page` is an address of `explorerPage`. */
export const explorerLink = (page: string, id: string): string => page.replace('{id}', encodeURIComponent(id))
