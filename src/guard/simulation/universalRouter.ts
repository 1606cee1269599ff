// Uniswap's, from version 2.1.1 on. Few commands take anything from the caller, through Permit2; the others spend what the
// router holds by then.

import {
  type AbiParameter,
  type DecodeAbiParametersReturnType,
  type Hex,
  decodeAbiParameters,
  hexToBytes,
  parseAbiParameters,
  slice,
} from 'viem'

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
  0x10: spentInV4,
  // Permits that were signed before; sweep, transfer, pay a portion, wrap, unwrap, check a balance.
  ...free(0x03, 0x0a, 0x04, 0x05, 0x06, 0x07, 0x0b, 0x0c, 0x0e),
}

const ONE_HOP = parseAbiParameters([
  'struct Pool { address currency0; address currency1; uint24 fee; int24 tickSpacing; address hooks; }',
  'struct Swap { Pool pool; bool isZeroForOne; uint128 first; uint128 second; uint256 leastPrice; bytes hookData; }',
  'Swap swap',
])
const HOPS = parseAbiParameters([
  'struct Hop { address currency; uint256 fee; int24 tickSpacing; address hooks; bytes hookData; }',
  'struct Swap { address currency; Hop[] path; uint256[] leastPrices; uint128 first; uint128 second; }',
  'Swap swap',
])

const V4_ACTIONS: Readers = {
  0x06: reader(ONE_HOP, ({ pool, isZeroForOne, first: most }) => [
    { token: isZeroForOne ? pool.currency0 : pool.currency1, most },
  ]),
  0x07: reader(HOPS, ({ currency: token, first: most }) => [{ token, most }]),
  0x08: reader(ONE_HOP, ({ pool, isZeroForOne, second: most }) => [
    { token: isZeroForOne ? pool.currency0 : pool.currency1, most },
  ]),
  0x09: reader(HOPS, ({ path: [hop], second: most }) => [{ token: hop?.currency ?? '0x', most }]),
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
}

function spentInV4(plan: Hex): readonly Spent[] {
  const [actions, params] = decodeAbiParameters(parseAbiParameters('bytes actions, bytes[] params'), plan)
  const steps = readSteps(V4_ACTIONS, hexToBytes(actions), params)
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
export function spentByPlan(commands: Hex, inputs: readonly Hex[]): readonly Spent[] {
  const kinds = hexToBytes(commands).map((command) => command & ~MAY_FAIL)
  return readSteps(COMMANDS, kinds, inputs)
}
