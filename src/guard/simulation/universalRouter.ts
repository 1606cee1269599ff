// Uniswap's and its copies. Few commands take anything from the caller, through Permit2; the others spend what the router
// holds by then.

import {
  type AbiParameter,
  type DecodeAbiParametersReturnType,
  type Hex,
  decodeAbiParameters,
  hexToBytes,
  parseAbiParameters,
  slice,
} from 'viem'

import type { V4Format } from '#config/deployment/siteMarkets.ts'
import { Totals } from '#guard/core/Totals.ts'

interface Spent {
  readonly token: string
  readonly most: bigint
  /** Of a V4 action: the caller pays it. Otherwise the router owes it to the pools. */
  readonly isPaid?: boolean
}

type Reader = (input: Hex) => readonly Spent[]
type Readers = Readonly<Record<number, Reader>>

const reader =
  <const Parameters extends readonly AbiParameter[]>(
    parameters: Parameters,
    spent: (...args: DecodeAbiParametersReturnType<Parameters>) => readonly Spent[],
  ): Reader =>
  (input) =>
    spent(...decodeAbiParameters(parameters, input))

const free = (...kinds: readonly number[]): Readers =>
  Object.fromEntries(kinds.map((kind) => [kind, () => []]))

const V2 = parseAbiParameters('address to, uint256 first, uint256 second, address[] path, bool isFromCaller')
const V3 = parseAbiParameters('address to, uint256 first, uint256 second, bytes path, bool isFromCaller')

/** A command with this bit may fail alone. */
const MAY_FAIL = 0x80

const COMMANDS: Readers = {
  0x00: reader(V3, (_, most, least, path, isFromCaller) =>
    isFromCaller ? [{ token: slice(path, 0, 20), most }] : [],
  ),
  // The path of an exact output begins with the output.
  0x01: reader(V3, (_, bought, most, path, isFromCaller) =>
    isFromCaller ? [{ token: slice(path, -20), most }] : [],
  ),
  0x02: reader(parseAbiParameters('address token, address to, uint160 most'), (token, _, most) => [
    { token, most },
  ]),
  0x08: reader(V2, (_, most, least, [token = '0x'], isFromCaller) => (isFromCaller ? [{ token, most }] : [])),
  0x09: reader(V2, (_, bought, most, [token = '0x'], isFromCaller) =>
    isFromCaller ? [{ token, most }] : [],
  ),
  0x0d: reader(
    parseAbiParameters([
      'struct Transfer { address from; address to; uint160 most; address token; }',
      'Transfer[] transfers',
    ]),
    (transfers) => transfers,
  ),
  // Permits that were signed before; sweep, transfer, pay a portion, wrap, unwrap, check a balance.
  ...free(0x03, 0x0a, 0x04, 0x05, 0x06, 0x07, 0x0b, 0x0c, 0x0e),
}

const POOL =
  'struct Pool { address currency0; address currency1; uint24 fee; int24 tickSpacing; address hooks; }'
const HOP = 'struct Hop { address currency; uint256 fee; int24 tickSpacing; address hooks; bytes hookData; }'

interface Amounts {
  readonly first: bigint
  readonly second: bigint
}
interface OneHop extends Amounts {
  readonly pool: { readonly currency0: string; readonly currency1: string }
  readonly isZeroForOne: boolean
}
interface Hops extends Amounts {
  readonly currency: string
  readonly path: readonly { readonly currency: string }[]
}
type SwapReaders<Swap> = Readonly<Record<V4Format, (spent: (swap: Swap) => readonly Spent[]) => Reader>>

const oneHop: SwapReaders<OneHop> = {
  '2.0': (spent) =>
    reader(
      parseAbiParameters([
        POOL,
        'struct Swap { Pool pool; bool isZeroForOne; uint128 first; uint128 second; bytes hookData; }',
        'Swap swap',
      ]),
      spent,
    ),
  '2.1': (spent) =>
    reader(
      parseAbiParameters([
        POOL,
        'struct Swap { Pool pool; bool isZeroForOne; uint128 first; uint128 second; uint256 leastPrice; bytes hookData; }',
        'Swap swap',
      ]),
      spent,
    ),
}
const hops: SwapReaders<Hops> = {
  '2.0': (spent) =>
    reader(
      parseAbiParameters([
        HOP,
        'struct Swap { address currency; Hop[] path; uint128 first; uint128 second; }',
        'Swap swap',
      ]),
      spent,
    ),
  '2.1': (spent) =>
    reader(
      parseAbiParameters([
        HOP,
        'struct Swap { address currency; Hop[] path; uint256[] leastPrices; uint128 first; uint128 second; }',
        'Swap swap',
      ]),
      spent,
    ),
}

const v4Actions = (format: V4Format): Readers => ({
  0x06: oneHop[format](({ pool, isZeroForOne, first: most }) => [
    { token: isZeroForOne ? pool.currency0 : pool.currency1, most },
  ]),
  0x07: hops[format](({ currency: token, first: most }) => [{ token, most }]),
  0x08: oneHop[format](({ pool, isZeroForOne, second: most }) => [
    { token: isZeroForOne ? pool.currency0 : pool.currency1, most },
  ]),
  0x09: hops[format](({ path: [hop], second: most }) => [{ token: hop?.currency ?? '0x', most }]),
  0x0b: reader(parseAbiParameters('address token, uint256 most, bool isPaid'), (token, most, isPaid) =>
    isPaid ? [{ token, most, isPaid }] : [],
  ),
  0x0c: reader(parseAbiParameters('address token, uint256 most'), (token, most) => [
    { token, most, isPaid: true },
  ]),
  0x0e: reader(parseAbiParameters('address token, address to, uint256 most'), (token, _, most) => [
    { token, most },
  ]),
  // All that the pools owe, or a portion.
  ...free(0x0f, 0x10),
})

function spentInV4(plan: Hex, format: V4Format): readonly Spent[] {
  const [actions, params] = decodeAbiParameters(parseAbiParameters('bytes actions, bytes[] params'), plan)
  const steps = readSteps(v4Actions(format), hexToBytes(actions), params)
  const owed = new Totals<string>()
  for (const { token, most, isPaid } of steps) if (!isPaid) owed.add(token, most)
  // A payment of 0 is the whole debt.
  return steps.flatMap(({ token, most, isPaid }) => (isPaid ? [{ token, most: most || owed.of(token) }] : []))
}

/** Throws for a step that can't be read. */
function readSteps(readers: Readers, kinds: Uint8Array, inputs: readonly Hex[]): readonly Spent[] {
  return Array.from(kinds, (kind, at) => {
    const [read, input] = [readers[kind], inputs[at]]
    if (!read || input === undefined) throw new Error(`Unread step ${kind}`)
    return read(input)
  }).flat()
}

/** Beside the coins that are sent with it. Throws when the plan can't be read. */
export function spentByPlan(commands: Hex, inputs: readonly Hex[], v4?: V4Format): readonly Spent[] {
  const kinds = hexToBytes(commands).map((command) => command & ~MAY_FAIL)
  const readers = { ...COMMANDS, ...(v4 && { 0x10: (plan: Hex) => spentInV4(plan, v4) }) }
  return readSteps(readers, kinds, inputs)
}
