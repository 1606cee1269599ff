/** One to a line, or between commas that can't belong to an address: in a host name, before a blank or another scheme. */
export function splitAddresses(text: string): string[] {
  return text
    .split(/[\r\n]+|,(?=\s|[a-z][a-z\d+.-]*:\/\/)/i)
    .flatMap((part) => part.trim().match(/(?:[a-z][a-z\d+.-]*:\/\/)?[^/?#,]*(?:[/?#].*)?/gi) ?? [])
    .map((address) => address.trim())
    .filter(Boolean)
}
