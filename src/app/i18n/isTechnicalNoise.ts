const TECHNICAL_NOISE_PATTERNS: readonly RegExp[] = [
  // The sections of a library's report
  /Request Arguments|Call Arguments|Gas Arguments|Contract Call:|Version: \S+@|(?:Docs|URL): https?:|Request body:|^Details:/m,
  // JSON
  /[{[]\s*"/,
  // A hash or a key
  /0x[0-9a-fA-F]{64}/,
  // The runtime's own wording
  /\b(?:TypeError|ReferenceError|SyntaxError|RangeError|DOMException|undefined|NaN)\b|\[object Object\]|Cannot read propert|is not (?:a function|defined|iterable)|Unexpected (?:token|end of)|JSON\.parse|Illegal invocation|Maximum call stack|Failed to execute '/,
  // A line of a stack
  /^\s*at .+:\d+:\d+\)?$/m,
  /\breturned \d{3}\b/,
  /\bHTTP \d{3}\b|\bstatus:? ?\d{3}\b|(?<![\w.-])-32\d{3}\b|jsonrpc|\beth_\w|\b(?:calldata|selector|opcode|lamports|gwei|program error)\b|\bInstruction \d/i,
  // Names from code: SomeKindOfError, SOME_CONSTANT, some_kind_of
  /\b(?:[A-Z][a-z0-9]+){2,}Error\b/,
  /\b[A-Z]{2,}_[A-Z_]{2,}|\b[a-z]+(?:_[a-z]+){2,}\b/,
]

export function isTechnicalNoise(text: string): boolean {
  return TECHNICAL_NOISE_PATTERNS.some((pattern) => pattern.test(text))
}
