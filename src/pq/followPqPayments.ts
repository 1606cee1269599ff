/*
 * Hands each payment announced on operationLooks to lookAtPqPayment, whose module is loaded only
 * when one comes.
 */
import { operationLooks } from '#chains/lookAtPayment.ts'
import { listenTo } from '#lib/listenTo.ts'

export const followPqPayments = (): (() => void) =>
  listenTo(operationLooks, async (payment) =>
    (await import('./account/lookAtPqPayment.ts')).lookAtPqPayment(payment),
  )
