/*
 * Joins the families into one table that serves both types and run time. The protocol's method
 * types are derived from its entries, while declarationOf walks it in order and returns the first
 * family that owns a name. A method name therefore has to be unique across families, or the later
 * declaration would be hidden.
 */
import { algorand } from './algorand.ts'
import { aptos } from './aptos.ts'
import { cache } from './cache.ts'
import { confidential } from './confidential.ts'
import { cosmos } from './cosmos.ts'
import { evm } from './evm.ts'
import { mail } from './mail.ts'
import { mailKey } from './mailKey.ts'
import { mailStore } from './mailStore.ts'
import { monero } from './monero.ts'
import { near } from './near.ts'
import { ownSecrets } from './ownSecrets.ts'
import { passwordManager } from './passwordManager.ts'
import { pq } from './pq.ts'
import { pqbtc } from './pqbtc.ts'
import { quantus } from './quantus.ts'
import { reveal } from './reveal.ts'
import { social } from './social.ts'
import { solana } from './solana.ts'
import { starknet } from './starknet.ts'
import { stealth } from './stealth.ts'
import { stellar } from './stellar.ts'
import { sui } from './sui.ts'
import { ton } from './ton.ts'
import { tron } from './tron.ts'
import { utxo } from './utxo.ts'
import { vault } from './vault.ts'
import { xrp } from './xrp.ts'
import { zcash } from './zcash.ts'

/** Every method of the key ring. The key ring answers `vault` itself; the others have a line in `worker/signers.ts`. */
export const families = {
  algorand,
  aptos,
  cache,
  confidential,
  cosmos,
  evm,
  mail,
  mailKey,
  mailStore,
  monero,
  near,
  ownSecrets,
  passwordManager,
  pq,
  pqbtc,
  quantus,
  reveal,
  social,
  solana,
  starknet,
  stealth,
  stellar,
  sui,
  ton,
  tron,
  utxo,
  vault,
  xrp,
  zcash,
}

/**
 * Follows the table's keys, so a new entry extends it. The signer types exclude the key 'vault' by
 * this exact spelling.
 */
export type FamilyName = keyof typeof families
