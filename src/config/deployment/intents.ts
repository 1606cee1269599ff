import { GATEWAY_BASE } from './backend.ts'
import { service } from './profile.ts'

/** Takes no access header. */
export const INTENTS_RELAY = `${GATEWAY_BASE}/intents/v0`

/** The API itself, for orders that the backend must not see. */
export const ONECLICK_DIRECT = service('oneclick/v0', 'https://1click.chaindefuser.com/v0')

/** Tags a quote as this wallet's. */
export const INTENTS_REFERRAL = 'zelvar'
