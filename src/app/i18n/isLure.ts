const LURES: readonly RegExp[] = [
  // A web address. Names of accounts are none, nor are the two launchpads that the wallet itself speaks of.
  /\bhttps?:\/\/\w|\bwww\.|\b(?!(?:pump|nad)\.fun\b)(?:[a-z0-9-]+\.)+(?!(?:eth|sol|near)\b)[a-z]{2,}\b/i,
  // Somebody to write to or to call
  /(?:^|\s)@\w{3}|\w@\w|\b(?:telegram|whatsapp|discord)\b|(?:^|\s)\+?\d{1,4}(?:[ -]\(?\d{2,5}\)?){2,}/i,
  // An address that money could be sent to
  /\b[a-z0-9]{26,}\b/i,
  // Words that a person would type
  /\b(?:type|enter|send|write|give|share|submit|paste|confirm|verify)\b.*\b(?:phrase|private keys?|mnemonic)\b/i,
  /\b(?:12|24|twelve|recovery|seed|secret)[ -](?:words?|phrase)\b/i,
]

/**
 * Whether an outside text tries to lead the person somewhere else. A second line of defence for text that is shown as a
 * service's words: nothing becomes the wallet's own voice by passing it.
 */
export function isLure(text: string): boolean {
  // Lookalikes of dots and letters count as what they look like.
  const plain = text.normalize('NFKC').replace(/[。·・]/g, '.')
  return LURES.some((lure) => lure.test(plain))
}
