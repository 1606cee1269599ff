import { Point } from '@scure/starknet'

// Starknet's hash, which is most of what an address costs: tables of multiples make it three times faster than adding
// up bit by bit.

export type CurvePoint = typeof Point.BASE
type Table = readonly (readonly CurvePoint[])[]

const SHIFT = Point.fromAffine({
  x: 2089986280348253421170679821480865132823066470938446095505822317253594081284n,
  y: 1713931329540660377023406109199410414810705867260802078187082345529207694986n,
})
/** The constant points of the hash. Each of its two inputs has one for its low 248 bits and one for its high 4 bits. */
const BASES = [
  [
    {
      x: 996781205833008774514500082376783249102396023663454813447423147977397232763n,
      y: 1668503676786377725805489344771023921079126552019160156920634619255970485781n,
    },
    {
      x: 2251563274489750535117886426533222435294046428347329203627021249169616184184n,
      y: 1798716007562728905295480679789526322175868328062420237419143593021674992973n,
    },
  ],
  [
    {
      x: 2138414695194151160943305727036575959195309218611738193261179310511854807447n,
      y: 113410276730064486255102093846540133784865286929052426931474106396135072156n,
    },
    {
      x: 2379962749567351885752724891227938183011949129833673362440656643086021394946n,
      y: 776496453633298175483985398648758586525933812536653089401905292063708816422n,
    },
  ],
] as const

let tables: readonly Table[] | undefined

/** Of two numbers below the field's order. */
export function pedersen(first: bigint, second: bigint): bigint {
  return joinPedersen(pedersenPart(0, first), pedersenPart(1, second))
}

/** What the first or the second number adds to a hash: worth keeping for one that is hashed again and again. */
export function pedersenPart(place: 0 | 1, value: bigint): CurvePoint {
  if (value < 0n || value >= Point.Fp.ORDER) throw new RangeError('No element of the field')
  tables ??= BASES.map(([low, high]) => [...multiples(low, 62), ...multiples(high, 1)])
  let sum = Point.ZERO
  let rest = value
  for (const row of tables[place] ?? []) {
    const point = row[Number(rest & 15n)]
    if (point) sum = sum.add(point)
    rest >>= 4n
  }
  return sum
}

export function joinPedersen(first: CurvePoint, second: CurvePoint): bigint {
  return SHIFT.add(first).add(second).toAffine().x
}

/** Precomputed multiples of `base`: one row for each group of four bits, indexed by the group's value from 1 to 15. */
function multiples(base: { x: bigint; y: bigint }, rows: number): CurvePoint[][] {
  let one = Point.fromAffine(base)
  return Array.from({ length: rows }, () => {
    const row: CurvePoint[] = []
    let point = one
    for (let times = 1; times < 16; times++) {
      row[times] = point
      point = point.add(one)
    }
    one = point
    return row
  })
}
