import { createRequire } from 'node:module'

/** What is used of the package, which has no types. */
interface Bitcore {
  Transaction: new (hex: string) => { inputs: { witnesses?: Uint8Array[]; script: unknown }[] }
  Script: (new (script: Uint8Array) => unknown) & { Interpreter: Interpreter }
}
type Interpreter = Readonly<Record<`SCRIPT_VERIFY_${string}`, number>> & {
  new (): {
    verify: (
      unlocking: unknown,
      locking: unknown,
      transaction: unknown,
      place: number,
      flags: number,
      witness: readonly Uint8Array[],
      satoshis: number,
    ) => boolean
  }
}

const CONSENSUS = ['P2SH', 'WITNESS', 'DERSIG', 'CHECKLOCKTIMEVERIFY', 'CHECKSEQUENCEVERIFY', 'TAPROOT']
/** Without CLEANSTACK: this interpreter would refuse witness spends that are valid. A left-over item fails anyway. */
const RELAYED = [
  'STRICTENC',
  'LOW_S',
  'MINIMALDATA',
  'MINIMALIF',
  'NULLFAIL',
  'WITNESS_PUBKEYTYPE',
  'NULLDUMMY',
]

let loaded: Bitcore | undefined

/** Whether an input's witness satisfies the script of the output that it spends. Transaction and script come as hex. */
export function interpretScript(
  transaction: string,
  place: number,
  spent: { script: string; value: bigint },
  rules: 'consensus' | 'standard' = 'standard',
): boolean {
  // Few spends need it, and it takes a while to load.
  loaded ??= createRequire(import.meta.url)('bitcore-lib') as Bitcore
  const { Transaction, Script } = loaded
  const { Interpreter } = Script
  const names = rules === 'standard' ? [...CONSENSUS, ...RELAYED] : CONSENSUS
  const flags = names.reduce((all, name) => all | (Interpreter[`SCRIPT_VERIFY_${name}`] ?? 0), 0)
  const parsed = new Transaction(transaction)
  const input = parsed.inputs[place]
  if (!input) return false
  const locking = new Script(Buffer.from(spent.script, 'hex'))
  const witness = input.witnesses ?? []
  return new Interpreter().verify(input.script, locking, parsed, place, flags, witness, Number(spent.value))
}
