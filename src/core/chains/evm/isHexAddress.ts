/** Whether a text has the form of an EVM address, in any case: codes are often written in capitals. */
export function isHexAddress(text: string): text is `0x${string}` {
  return /^0x[0-9a-f]{40}$/i.test(text)
}
