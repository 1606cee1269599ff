import type { Reply } from '#lib/http/fetchReply.ts'
import { isRecord } from '#lib/isRecord.ts'

/** The node's own "there is none". A proxy's page with the same status knows nothing of the chain. */
export const isNotFound = ({ status, json }: Reply): boolean => status === 404 && isRecord(json)
