/** "lifi" of "lifi:across". */
export function providerFamily(provider: string): string {
  return provider.split(':', 1)[0] ?? ''
}
