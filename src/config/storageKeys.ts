import { app } from './storageKeys/app.ts'
import { chains } from './storageKeys/chains.ts'
import { guard } from './storageKeys/guard.ts'
import { near } from './storageKeys/near.ts'
import { portfolio } from './storageKeys/portfolio.ts'
import { security } from './storageKeys/security.ts'
import { send } from './storageKeys/send.ts'
import { simple } from './storageKeys/simple.ts'
import { swap } from './storageKeys/swap.ts'

/**
 * The names under which the app keeps things on the device, one file a room. A name that ends in a colon is followed by
 * its owner. People's records lie under these names: changing one loses them.
 */
export const storageKeys = {
  app,
  chains,
  guard,
  near,
  portfolio,
  security,
  send,
  simple,
  swap,
}
