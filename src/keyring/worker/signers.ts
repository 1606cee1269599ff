/*
 * Maps each signer family except the vault to a function that imports its module. A caller awaits
 * the loader and then calls a method on the module it gets, passing a SignerContext first, as
 * warmQuantus does. The platform keeps a loaded module, so a later call gets the same one without
 * loading it again. A failed load rejects the promise, and handling that is up to the caller.
 */
import type { SignerMethods } from '#keyring/protocol.ts'
import type { FamilyName, families } from '#keyring/protocol/families.ts'

import type { Signer } from './context.ts'

/** A family's signer table is a module that exports each of its methods by name. */
type SignerTable<Name extends FamilyName> = {
  /**
   * The intersection keeps the names that are both in the family's entry and in SignerMethods. A
   * module that lacks one of them, or exports it with the wrong signature, fails the type check;
   * further exports do no harm.
   */
  readonly [Method in keyof (typeof families)[Name] & keyof SignerMethods]: Signer<Method>
}

/** Each family is loaded when one of its methods is first called. */
export const signers: { readonly [Name in Exclude<FamilyName, 'vault'>]: () => Promise<SignerTable<Name>> } =
  {
    algorand: () => import('#keyring/chains/algorand/signAlgorand.ts'),
    aptos: () => import('#keyring/chains/aptos/signAptosTx.ts'),
    cache: () => import('./sealedCache.ts'),
    confidential: () => import('#keyring/privacy/confidentialSigners.ts'),
    cosmos: () => import('#keyring/chains/cosmos/signCosmos.ts'),
    evm: () => import('#keyring/evm/signers.ts'),
    mail: () => import('#keyring/mail/signers.ts'),
    mailKey: () => import('#keyring/mail/keySigners.ts'),
    mailStore: () => import('#keyring/mail/storeSigners.ts'),
    monero: () => import('#keyring/chains/monero/signers.ts'),
    near: () => import('#keyring/chains/near/signNear.ts'),
    ownSecrets: () => import('#keyring/features/isOwnSecret.ts'),
    passwordManager: () => import('#keyring/features/passwordManagerKeys.ts'),
    pq: () => import('#keyring/pq/signers.ts'),
    pqbtc: () => import('#keyring/pq/bitcoin/signers.ts'),
    // warmUp calls this early and ignores the result, so that the module may already be there when
    // warmQuantus waits for it, for at most a second.
    quantus: () => import('#keyring/chains/quantus/signQuantus.ts'),
    reveal: () => import('#keyring/features/revealAccountKeys.ts'),
    social: () => import('#keyring/social/signers.ts'),
    solana: () => import('#keyring/chains/solana/signSolanaMessage.ts'),
    starknet: () => import('#keyring/chains/starknet/signStarknet.ts'),
    stealth: () => import('#keyring/privacy/stealthSigners.ts'),
    stellar: () => import('#keyring/chains/stellar/signStellarPayment.ts'),
    sui: () => import('#keyring/chains/sui/signSuiTx.ts'),
    ton: () => import('#keyring/chains/ton/signTon.ts'),
    tron: () => import('#keyring/chains/tron/signTron.ts'),
    utxo: () => import('#keyring/chains/utxo/signUtxoTx.ts'),
    xrp: () => import('#keyring/chains/xrp/signXrpPayment.ts'),
    zcash: () => import('#keyring/chains/zcash/signZcashTx.ts'),
  }
