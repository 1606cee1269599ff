/** A capital first, a full stop last. */
export function asSentence(message: string): string {
  const text = message.trim()
  return text && text.charAt(0).toUpperCase() + text.slice(1) + (/[.!?。]$/.test(text) ? '' : '.')
}
