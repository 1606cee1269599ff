/** What constraints are written in, so that the verifier checks on big integers what the prover fills with its own numbers. */
export interface Arithmetic<Element> {
  add: (a: Element, b: Element) => Element
  sub: (a: Element, b: Element) => Element
  mul: (a: Element, b: Element) => Element
  constant: (value: bigint) => Element
}
