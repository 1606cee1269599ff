export {
  agentSessionAddress,
  agentSessionSignDigest,
  agentSessionSignTransaction,
  agentVaultAddress,
  signVaultAuthorization,
  signVaultEvmTransaction,
} from './agentSigners.ts'
export { signAccountOperation } from './signAccountOperation.ts'
export { signAuthorization } from './signAuthorization.ts'
export { signEvmTransaction } from './signEvmTransaction.ts'
export { signPersonalMessage } from './signPersonalMessage.ts'
export { signTypedData } from './signTypedData.ts'
