/*
 * Builds the polynomial constraints of a balance update over a caller-supplied arithmetic, so that
 * one definition can serve more than one kind of element. The outer call converts the Poseidon2
 * constants once; the function it returns takes two neighbouring rows and the public columns at
 * the same point, and yields expressions that must all be zero. It does not know which row it is
 * on: the public columns act as gates that switch an expression on or off.
 */
import { M4_INVERSE } from '#core/privacy/poseidon2/m4Inverse.ts'
import { P2_INTERNAL_DIAGONAL } from '#core/privacy/poseidon2/poseidon2Constants.ts'

import type { Arithmetic } from './Arithmetic.ts'
import type { EvaluateConstraints } from './StarkAir.ts'
import { PUBLIC } from './updateLayout.ts'

type Four<Element> = readonly [Element, Element, Element, Element]
type Row<Element> = readonly [...Four<Element>, ...Four<Element>, Element]

/**
 * Must equal the length of the array returned below: 4 round lanes, 3 for constancy and bits, 7
 * inputs, 3 outputs, 4 for balance and ranges.
 */
export const CONSTRAINTS = 21

export const evaluateConstraints: EvaluateConstraints = <Element>({
  add,
  sub,
  mul,
  constant,
}: Arithmetic<Element>) => {
  const diagonal = P2_INTERNAL_DIAGONAL.map(constant)
  // A block's first row holds the state after the hash's opening linear layer, so the inputs are
  // recovered by multiplying with the inverse matrix.
  const [toInput0, toInput1, toInput2, toInput3] = M4_INVERSE.map((row) =>
    row.map(constant),
  ) as unknown as Four<Four<Element>>
  const twice = (x: Element) => add(x, x)

  /** One lane of a hash's input, from the first row of its block. */
  function input([w0, w1, w2, w3]: Four<Element>, [x0, x1, x2, x3]: Four<Element> | Row<Element>): Element {
    return add(add(mul(w0, x0), mul(w1, x1)), add(mul(w2, x2), mul(w3, x3)))
  }

  function pow5(x: Element): Element {
    const square = mul(x, x)
    return mul(mul(square, square), x)
  }

  // Multiplies by the 4×4 matrix with additions alone; lanes 1, 0, 0, 0 become 5, 4, 1, 1.
  function externalLayer([x0, x1, x2, x3]: Four<Element>): Four<Element> {
    const a = add(x0, x1)
    const b = add(x2, x3)
    const c = add(twice(x1), b)
    const d = add(twice(x3), a)
    const e = add(twice(twice(b)), d)
    const f = add(twice(twice(a)), c)
    return [add(d, f), f, add(c, e), e]
  }

  function internalLayer(lanes: Four<Element>): Element[] {
    const sum = add(add(lanes[0], lanes[1]), add(lanes[2], lanes[3]))
    return lanes.map((lane, at) => add(mul(lane, diagonal[at] as Element), sum))
  }

  return (current, following, publicValues) => {
    const [row, next] = [current, following] as unknown as [Row<Element>, Row<Element>]
    const [s0, s1, s2, s3, k, a, v, bit, rc] = row
    const [, , , , nextK, nextA, nextV, nextBit, nextRc] = next
    const the = (column: keyof typeof PUBLIC) => publicValues[PUBLIC[column]] as Element
    // The round constants are public columns 0 to 3, so the array can be indexed directly.
    const constants = publicValues as unknown as Four<Element>

    // Lane 0 takes the fifth power in full and partial rounds alike, so it is computed once for
    // both.
    const powered = pow5(add(s0, constants[0]))
    const full = externalLayer([
      powered,
      pow5(add(s1, constants[1])),
      pow5(add(s2, constants[2])),
      pow5(add(s3, constants[3])),
    ])
    const partial = internalLayer([powered, s1, s2, s3])
    const [output] = full
    const input0 = input(toInput0, row)
    const nextInput0 = input(toInput0, next)

    return [
      ...full.map((lane, at) => {
        const other = partial[at] as Element
        // FULL = 1 leaves `lane`, FULL = 0 leaves `other`. A branch would not do, because at the
        // out-of-domain point FULL is an arbitrary field element.
        const expected = add(other, mul(the('FULL'), sub(lane, other)))
        return mul(the('NOT_LAST'), sub(next[at] as Element, expected))
      }),
      sub(nextK, k),
      sub(nextV, v),
      sub(mul(bit, bit), bit),
      // What goes into a hash,
      sub(mul(the('G3'), input(toInput3, row)), the('PV3')),
      sub(mul(the('G2'), input(toInput2, row)), the('PV2')),
      sub(mul(the('G1'), input(toInput1, row)), the('PV1')),
      sub(mul(the('GE'), input0), the('PVE')),
      mul(the('GK'), sub(input0, k)),
      mul(the('GA'), sub(input0, a)),
      mul(the('GV'), sub(input0, v)),
      // what comes out,
      sub(mul(the('GO'), output), the('PVO')),
      sub(mul(the('GP'), add(output, a)), the('PVP')),
      mul(the('GL'), sub(input(toInput1, next), output)),
      // the running balance, and the two ranges.
      sub(sub(nextA, a), add(add(mul(the('CAM1'), a), mul(the('CI'), nextInput0)), the('CW'))),
      mul(the('RS'), sub(nextRc, add(twice(rc), nextBit))),
      mul(the('RST'), sub(rc, bit)),
      add(mul(the('REV'), sub(rc, v)), mul(the('REA'), sub(rc, a))),
    ]
  }
}
