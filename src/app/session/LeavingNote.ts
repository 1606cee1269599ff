/** What goes when the wallet leaves this device, and no recovery phrase brings back. "bad" can cost money. */
export interface LeavingNote {
  readonly tone: 'bad' | 'wait'
  readonly text: string
}
