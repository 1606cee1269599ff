import { createRequire } from 'node:module'

// The package has no types of its own.
interface Bitcore {
  Transaction: new (hex: string) => { inputs: { witnesses?: Uint8Array[]; script: unknown }[] }
  Script: new (script?: Uint8Array) => unknown
  Interpreter: Flags & {
    new (): {
      verify(
        unlocking: unknown,
        locking: unknown,
        transaction: unknown,
        place: number,
        flags: number,
        witness: readonly Uint8Array[],
        satoshis: number,
      ): boolean
    }
  }
}
type Flags = Record<`SCRIPT_VERIFY_${string}`, number>

const bitcore = createRequire(import.meta.url)('bitcore-lib') as Bitcore & {
  Script: Pick<Bitcore, 'Interpreter'>
}
const { Transaction, Script } = bitcore
const { Interpreter } = Script

// Without CLEANSTACK, which this interpreter also asks of witness spends that are valid. A left-over item fails anyway.
const flagsOf = (...names: string[]) =>
  names.reduce((flags, name) => flags | (Interpreter[`SCRIPT_VERIFY_${name}`] ?? 0), 0)

const CONSENSUS = flagsOf(
  'P2SH',
  'WITNESS',
  'DERSIG',
  'CHECKLOCKTIMEVERIFY',
  'CHECKSEQUENCEVERIFY',
  'TAPROOT',
)
/** What nodes ask of a transaction before they pass it on. */
const STANDARD =
  CONSENSUS |
  flagsOf('STRICTENC', 'LOW_S', 'MINIMALDATA', 'MINIMALIF', 'NULLFAIL', 'WITNESS_PUBKEYTYPE', 'NULLDUMMY')

/** Whether an input's witness satisfies the script of the output that it spends. Both as hex. */
export function interpretScript(
  transaction: string,
  place: number,
  spent: { script: string; value: bigint },
  rules: 'consensus' | 'standard' = 'standard',
): boolean {
  const parsed = new Transaction(transaction)
  const input = parsed.inputs[place]
  if (!input) return false
  return new Interpreter().verify(
    input.script,
    new Script(Buffer.from(spent.script, 'hex')),
    parsed,
    place,
    rules === 'standard' ? STANDARD : CONSENSUS,
    input.witnesses ?? [],
    Number(spent.value),
  )
}
