import type { SignerMethods } from '#keyring/protocol.ts'

import type { Signer } from './context.ts'

/**
 * Every signer: how many arguments reach it (further ones are dropped) and the file that exports it, which is loaded
 * when the method is first called.
 */
export const signers: SignerTable = {
  revealAccountKeys: [2, () => import('#keyring/features/revealAccountKeys.ts')],
  cacheId: [1, () => import('./sealedCache.ts')],
  cacheSeal: [3, () => import('./sealedCache.ts')],
  cacheOpen: [3, () => import('./sealedCache.ts')],
  kovraWalletRef: [1, () => import('#keyring/features/passwordManagerKeys.ts')],
  kovraSealDevice: [3, () => import('#keyring/features/passwordManagerKeys.ts')],
  kovraOpenDevice: [3, () => import('#keyring/features/passwordManagerKeys.ts')],
  kovraResealDevice: [5, () => import('#keyring/features/passwordManagerKeys.ts')],
  kovraRecoverySeedKey: [2, () => import('#keyring/features/passwordManagerKeys.ts')],
  signEvmTransaction: [2, () => import('#keyring/evm/signEvmTransaction.ts')],
  signPersonalMessage: [2, () => import('#keyring/evm/signPersonalMessage.ts')],
  signTypedData: [2, () => import('#keyring/evm/signTypedData.ts')],
  signAccountOperation: [2, () => import('#keyring/evm/signAccountOperation.ts')],
  signAuthorization: [4, () => import('#keyring/evm/signAuthorization.ts')],
  signSolanaMessage: [2, () => import('#keyring/chains/solana/signSolanaMessage.ts')],
  signUtxoTx: [5, () => import('#keyring/chains/utxo/signUtxoTx.ts')],
  signZcashTx: [6, () => import('#keyring/chains/zcash/signZcashTx.ts')],
  signCosmosTx: [3, () => import('#keyring/chains/cosmos/signCosmos.ts')],
  signCosmosExecute: [3, () => import('#keyring/chains/cosmos/signCosmos.ts')],
  signXrpPayment: [2, () => import('#keyring/chains/xrp/signXrpPayment.ts')],
  signStellarPayment: [2, () => import('#keyring/chains/stellar/signStellarPayment.ts')],
  signSuiTx: [2, () => import('#keyring/chains/sui/signSuiTx.ts')],
  signAptosTx: [3, () => import('#keyring/chains/aptos/signAptosTx.ts')],
  getMoneroViewCredentials: [1, () => import('#keyring/chains/monero/moneroCredentials.ts')],
  revealMoneroKeys: [2, () => import('#keyring/chains/monero/moneroCredentials.ts')],
  sendMonero: [2, notBuilt],
  signNearTx: [2, () => import('#keyring/chains/near/signNear.ts')],
  signNearKeyChange: [2, () => import('#keyring/chains/near/signNear.ts')],
  signNearMessage: [2, () => import('#keyring/chains/near/signNear.ts')],
  nearPqPublicKey: [1, () => import('#keyring/chains/near/signNear.ts')],
  signTonTransfer: [2, () => import('#keyring/chains/ton/signTon.ts')],
  signTonMessage: [2, () => import('#keyring/chains/ton/signTon.ts')],
  signTronTransfer: [2, () => import('#keyring/chains/tron/signTron.ts')],
  signTronTrc20Transfer: [2, () => import('#keyring/chains/tron/signTron.ts')],
  signTronContractCall: [2, () => import('#keyring/chains/tron/signTron.ts')],
  signAlgorandTransfer: [3, () => import('#keyring/chains/algorand/signAlgorand.ts')],
  signAlgorandGroup: [5, () => import('#keyring/chains/algorand/signAlgorand.ts')],
  starknetAccountInfo: [1, () => import('#keyring/chains/starknet/signStarknet.ts')],
  signStarknet: [2, () => import('#keyring/chains/starknet/signStarknet.ts')],
  quantusAccountInfo: [1, () => import('#keyring/chains/quantus/signQuantus.ts')],
  signQuantusTransfer: [2, () => import('#keyring/chains/quantus/signQuantus.ts')],
}

export type SignerTable = {
  readonly [Name in keyof SignerMethods]: readonly [
    argumentCount: Required<Parameters<SignerMethods[Name]>>['length'],
    load: () => Promise<{ readonly [Export in Name]: Signer<Name> }>,
  ]
}

function notBuilt(): Promise<never> {
  return Promise.reject(new Error('This version of ZELVAR cannot do that.'))
}
