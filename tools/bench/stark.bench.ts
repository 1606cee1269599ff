import { FIELD_P } from '#core/privacy/poseidon2/field.ts'
import { randomUpdate } from '#core/privacy/stark/testing/randomUpdate.ts'
import { proveInPage } from '#privacy/prover/proveInPage.ts'

import { ratio } from './ratio.ts'

const update = randomUpdate(35)

function bareProducts() {
  let x = 2n ** 250n + 3n
  const y = 2n ** 251n + 7n
  for (let i = 0; i < 9_000_000; i++) x = (x * y) % FIELD_P
}

export async function bench() {
  const prove = () => proveInPage(update)
  return {
    'A STARK proof, made and verified, against 9 million bigint products mod p (at most 0.6)': await ratio(
      prove,
      bareProducts,
      5,
    ),
  }
}
