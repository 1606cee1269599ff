import { type Payment, readPayments } from '#chains/payments.ts'

/** Without the steps that only belong to them, as approvals. */
export const listedPayments = async (): Promise<readonly Payment[]> =>
  (await readPayments()).filter(({ unlisted }) => !unlisted)
