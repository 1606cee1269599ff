const LURES: readonly RegExp[] = [
  // A web address. Names of accounts are none, nor are the two launchpads that the wallet itself speaks of.
  /\bhttps?:\/\/\w|\bwww\.|\b(?!(?:pump|nad)\.fun\b)(?:[a-z0-9-]+\.)+(?!(?:eth|sol|near)\b)[a-z]{2,}\b/i,
  // Somebody to write to or to call
  /(?:^|\s)@\w{3}|\w@\w|\b(?:telegram|whatsapp|discord)\b|(?:^|\s)\+?\d{1,4}(?:[ -]\(?\d{2,5}\)?){2,}/i,
  // An address that money could be sent to
  /\b[a-z0-9]{26,}\b/i,
  // Words that a person would type
  /\b(?:type|enter|send|write|give|share|submit|paste|confirm|verify)\b.*\b(?:phrase|private keys?|mnemonic)\b/i,
]

/**
 * Nodes, contracts and services write the words of their own errors, and a dishonest one could speak to the person in the
 * wallet's voice. What would lead them somewhere else is never shown.
 */
export function isLure(text: string): boolean {
  return LURES.some((lure) => lure.test(text))
}
