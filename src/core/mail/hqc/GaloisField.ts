export interface FieldParams {
  /** The reduction polynomial, with its x^8 term. */
  readonly polynomial: number
  /** Generates the multiplicative group. */
  readonly alpha: number
}

/** GF(2^8) by shift and add: logarithm tables would be indexed by secrets. */
export class GaloisField {
  readonly #polynomial: number
  readonly #powers = new Uint8Array(255)

  constructor({ polynomial, alpha }: FieldParams) {
    this.#polynomial = polynomial
    for (let exponent = 0, power = 1; exponent < 255; exponent++, power = this.multiply(power, alpha))
      this.#powers[exponent] = power
  }

  /** For public exponents only; they may be negative. */
  alphaTo(exponent: number): number {
    return this.#powers[((exponent % 255) + 255) % 255] ?? 0
  }

  multiply(a: number, b: number): number {
    let product = 0
    for (let bit = 7; bit >= 0; bit--)
      product = (product << 1) ^ (-(product >> 7) & this.#polynomial) ^ (-((b >> bit) & 1) & a)
    return product
  }

  /** a^254, so zero gives zero. */
  invert(a: number): number {
    let inverse = 1
    for (let round = 0, square = a; round < 7; round++) {
      square = this.multiply(square, square)
      inverse = this.multiply(inverse, square)
    }
    return inverse
  }

  /** Coefficients start with the constant term. */
  evaluate(polynomial: Uint8Array, x: number): number {
    return polynomial.reduceRight((sum, coefficient) => this.multiply(sum, x) ^ coefficient, 0)
  }
}
