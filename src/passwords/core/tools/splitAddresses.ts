/**
 * Addresses stand on lines of their own, or between commas that can't belong to one: in a host name, or before a blank or
 * another scheme. Any other comma is part of its address.
 */
export function splitAddresses(text: string): string[] {
  return text
    .split(/[\r\n]+|,(?=\s|[a-z][a-z\d+.-]*:\/\/)/i)
    .flatMap((part) => part.trim().match(/(?:[a-z][a-z\d+.-]*:\/\/)?[^/?#,]*(?:[/?#].*)?/gi) ?? [])
    .map((address) => address.trim())
    .filter(Boolean)
}
