import type { Slots } from './openSlots.ts'

/** Polynomials as columns of coefficients, lowest degree first. Results are new columns. */
export function openPolynomials({ mul, add, take, set, get }: Slots) {
  const [factor, term] = [take(1), take(1)]

  function evaluate(polynomial: number, count: number, x: bigint): bigint {
    const sum = take(1)
    set(factor, x)
    for (let i = count - 1; i >= 0; i--) {
      mul(sum, sum, factor)
      add(sum, sum, polynomial + i)
    }
    return get(sum)
  }

  /** The sum of the polynomials, each times its weight. */
  function combine(polynomials: readonly number[], weights: readonly bigint[], count: number): number {
    const sum = take(count)
    for (const [at, polynomial] of polynomials.entries()) {
      set(factor, weights[at] ?? 0n)
      for (let i = 0; i < count; i++) {
        mul(term, polynomial + i, factor)
        add(sum + i, sum + i, term)
      }
    }
    return sum
  }

  /** (f(X) − f(x)) / (X − x). */
  function quotientAt(polynomial: number, count: number, x: bigint): number {
    const quotient = take(count)
    set(factor, x)
    for (let i = count - 2; i >= 0; i--) {
      mul(term, quotient + i + 1, factor)
      add(quotient + i, polynomial + i + 1, term)
    }
    return quotient
  }

  /** f₀ + γ·f₁ + γ²·f₂ + …, where f(X) = f₀(Xᵃ) + X·f₁(Xᵃ) + X²·f₂(Xᵃ) + … for an arity of a. */
  function fold(polynomial: number, count: number, arity: 2 | 4, gamma: bigint): number {
    const folded = take(count / arity)
    set(factor, gamma)
    for (let i = 0; i < count / arity; i++) {
      for (let part = arity - 1; part >= 0; part--) {
        mul(folded + i, folded + i, factor)
        add(folded + i, folded + i, polynomial + arity * i + part)
      }
    }
    return folded
  }

  return { evaluate, combine, quotientAt, fold }
}
