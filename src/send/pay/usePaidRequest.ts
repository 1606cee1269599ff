import { knownPayments, type Payment } from '#chains/payments.ts'
import { usePendingRead } from '#send/pending/usePendingRead.ts'

import { requestId, type RequestPayload } from './core/payLink.ts'

/** The payment by which this device has paid a request, or is paying it. */
export function usePaidRequest(request: RequestPayload | undefined): Payment | undefined {
  const payments = usePendingRead(knownPayments)
  const id = request && requestId(request)
  return id === undefined
    ? undefined
    : payments?.find((one) => one.request === id && (!one.end || one.end.is === 'done'))
}
