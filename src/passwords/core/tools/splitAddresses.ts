/** Addresses stand one to a line, or between commas that can't belong to one: in a host name, before a blank or a scheme. */
export function splitAddresses(text: string): string[] {
  return text
    .split(/[\r\n]+|,(?=\s|[a-z][a-z\d+.-]*:\/\/)/i)
    .flatMap((part) => part.trim().match(/(?:[a-z][a-z\d+.-]*:\/\/)?[^/?#,]*(?:[/?#].*)?/gi) ?? [])
    .map((address) => address.trim())
    .filter(Boolean)
}
