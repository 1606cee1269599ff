import type { Hex } from '#lib/encoding/hex.ts'

import type {
  AlgorandCaps,
  AlgorandKeyType,
  AlgorandTransfer,
  AptosIntent,
  AptosSignature,
  CosmosContractCall,
  CosmosSend,
  EvmTransactionRequest,
  MoneroKeys,
  MoneroSend,
  MoneroSent,
  MoneroViewCredentials,
  NearMessage,
  NearMessageSignature,
  NearPqPublicKey,
  QuantusTransfer,
  SignedAlgorandTransfer,
  SignedAuthorization,
  SignedNearTransaction,
  SignedStarknetRequest,
  StarknetAccountInfo,
  StarknetRequest,
  StellarPayment,
  TonMessage,
  TonTransfer,
  TronContractCall,
  TronTokenTransfer,
  TronTransfer,
  UtxoChain,
  UtxoInput,
  UtxoOutput,
  XrpPayment,
} from './core/signRequests.ts'
import type { VaultBlob } from './core/vaultRecord.ts'
import type { WalletAccount } from './core/walletAccount.ts'

/**
 * Everything that the page can ask of the worker that holds the keys. There is no other way in.
 *
 * An account is named by the `id` of its `WalletAccount`. Values cross as copies; of a failure only the sentence does.
 * A feature adds its methods in an interface of its own, joins it to `SignerMethods` and gives each a line in
 * `worker/signers.ts`.
 */
export interface KeyringMethods extends VaultMethods, SignerMethods {}

/** What one signer file each answers. */
export interface SignerMethods
  extends RevealMethods, CacheMethods, PasswordManagerMethods, EvmMethods, ChainMethods {}

export interface KeyringState {
  status: 'uninitialized' | 'locked' | 'unlocked'
  /** Empty unless unlocked. */
  accounts: WalletAccount[]
}

/** The worker has saved `blob` already; `state` is how things stand with it. */
export interface VaultChange {
  blob: VaultBlob
  state: KeyringState
}

/** Key texts of one account; a chain on which it has no key is left out. */
export interface AccountKeyTexts {
  evm?: string
  solana?: string
  near?: string
  nearQuantum?: string
  nearQuantumExpanded?: string
  algorandClassic?: string
  algorandClassicAddress?: string
}

/** What the key ring itself answers: the life of the vault, its wallets and accounts. */
export interface VaultMethods extends BackupMethods {
  /** Hands over the stored vault, or null on a device without one. */
  init(vault: VaultBlob | null): KeyringState
  state(): KeyringState
  /** 24 words when asked for 24, else 12. Nothing is stored before `finishCreate`. */
  startCreate(wordCount?: number): string[]
  stageImport(phrase: string): void
  finishCreate(password: string, walletName?: string): VaultChange
  unlock(password: string): KeyringState
  lock(): KeyringState
  /** Of the named wallet, or of the first. */
  addAccount(walletId?: string): VaultChange
  addWallet(phrase: string): VaultChange
  importPrivateKey(key: string): VaultChange
  removeAccount(accountId: string): VaultChange
  confirmPassword(password: string): true
  revealMnemonic(password: string, walletId?: string): string[]
  /** Sealed under the backup password when there is one, else the vault as it is stored. */
  exportVault(password: string, backupPassword?: string): VaultBlob
  /** The first address in a backup file, which its password opens. Nothing is kept of it. */
  previewVault(vault: VaultBlob, password: string): string
}

interface RevealMethods {
  revealAccountKeys(password: string, accountId: string): AccountKeyTexts
}

/** Backups that a passkey opens. Every text is hex. */
interface BackupMethods {
  sealPortable(password: string, keyHex: string, associatedDataHex: string): Hex
  portableDigest(saltHex: string): Hex
  previewPortable(
    backupHex: string,
    keyHex: string,
    associatedDataHex: string,
    digestSaltHex: string,
  ): { address: string; digest: Hex }
  restorePortable(
    backupHex: string,
    keyHex: string,
    associatedDataHex: string,
    newPassword: string,
  ): VaultChange
}

/** Small records that only the same wallet on the same device opens. */
interface CacheMethods {
  cacheId(deviceSalt: Uint8Array): string
  cacheSeal(label: string, plaintext: Uint8Array, deviceSalt: Uint8Array): Uint8Array
  cacheOpen(label: string, sealed: Uint8Array, deviceSalt: Uint8Array): Uint8Array
}

/** Keys of the password manager. A wallet is named by its reference, which stays the same when accounts come and go. */
interface PasswordManagerMethods {
  kovraWalletRef(accountId: string): string
  kovraSealDevice(walletRef: string, deviceKey: Uint8Array, deviceSalt: Uint8Array): Uint8Array
  kovraOpenDevice(walletRef: string, sealed: Uint8Array, deviceSalt: Uint8Array): Uint8Array
  kovraResealDevice(
    oldWalletRef: string,
    newWalletRef: string,
    sealed: Uint8Array,
    oldDeviceSalt: Uint8Array,
    newDeviceSalt: Uint8Array,
  ): Uint8Array
  kovraRecoverySeedKey(walletRef: string, vaultNumber: number): Uint8Array
}

interface EvmMethods {
  /** The signed transaction, ready to be broadcast. */
  signEvmTransaction(accountId: string, transaction: EvmTransactionRequest): Hex
  /** "0x" and hex digits are signed as bytes, anything else as text. */
  signPersonalMessage(accountId: string, message: string): Hex
  /** Takes the typed data as JSON. Refuses what would hand over control of the account. */
  signTypedData(accountId: string, typedDataJson: string): Hex
  /** For the wallet's own flows only: the two kinds of typed data that act on the account itself. */
  signAccountOperation(accountId: string, typedDataJson: string): Hex
  signAuthorization(accountId: string, contract: Hex, chainId: number, nonce: number): SignedAuthorization
}

interface ChainMethods {
  /** Answers with the signature, 64 bytes. */
  signSolanaMessage(accountId: string, message: Uint8Array): Uint8Array
  /** Answers with the signed transaction in hex. */
  signUtxoTx(
    accountId: string,
    chain: UtxoChain,
    inputs: readonly UtxoInput[],
    outputs: readonly UtxoOutput[],
    recipientScriptHex: string,
  ): string
  signZcashTx(
    accountId: string,
    inputs: readonly UtxoInput[],
    outputs: readonly UtxoOutput[],
    recipientScriptHex: string,
    chainHeight: number,
    nextBranchId?: number | null,
  ): string
  /** Answers with the signed transaction in base64; the chain is named by its id in the Cosmos table. */
  signCosmosTx(accountId: string, chain: string, send: CosmosSend): string
  signCosmosExecute(accountId: string, chain: string, call: CosmosContractCall): string
  /** Answers with the signed transaction in upper-case hex. */
  signXrpPayment(accountId: string, payment: XrpPayment): string
  /** Answers with the signed envelope in base64. */
  signStellarPayment(accountId: string, payment: StellarPayment): string
  /** Takes the transaction and answers with the signature, both in base64. */
  signSuiTx(accountId: string, transactionB64: string): string
  signAptosTx(accountId: string, signingMessageHex: string, intent: AptosIntent): AptosSignature
  getMoneroViewCredentials(accountId: string): MoneroViewCredentials
  revealMoneroKeys(password: string, accountId: string): MoneroKeys
  sendMonero(accountId: string, send: MoneroSend): MoneroSent
  signNearTx(accountId: string, transactionB64: string): SignedNearTransaction
  signNearKeyChange(accountId: string, transactionB64: string): SignedNearTransaction
  signNearMessage(accountId: string, message: NearMessage): NearMessageSignature
  nearPqPublicKey(accountId: string): NearPqPublicKey
  /** Both answer with the external message, a bag of cells in base64. */
  signTonTransfer(accountId: string, transfer: TonTransfer): string
  signTonMessage(accountId: string, message: TonMessage): string
  /** All three answer with the signature, 130 hex digits. */
  signTronTransfer(accountId: string, transfer: TronTransfer): string
  signTronTrc20Transfer(accountId: string, transfer: TronTokenTransfer): string
  signTronContractCall(accountId: string, call: TronContractCall): string
  signAlgorandTransfer(
    accountId: string,
    transfer: AlgorandTransfer,
    keyType?: AlgorandKeyType,
  ): SignedAlgorandTransfer
  /** Takes the whole group in base64 and signs the transactions at the given places. */
  signAlgorandGroup(
    accountId: string,
    transactionsB64: readonly string[],
    places: readonly number[],
    caps: AlgorandCaps,
    keyType?: AlgorandKeyType,
  ): string[]
  starknetAccountInfo(accountId: string): StarknetAccountInfo
  signStarknet(accountId: string, request: StarknetRequest): SignedStarknetRequest
  quantusAccountInfo(accountId: string): { address: string }
  /** Answers with the signed extrinsic. */
  signQuantusTransfer(accountId: string, transfer: QuantusTransfer): Hex
}

export type KeyringMethodName = keyof KeyringMethods

/** The page's side of every method: the same arguments, and a promise of the result. */
export type KeyringCalls = {
  readonly [Name in KeyringMethodName]: (
    ...args: Parameters<KeyringMethods[Name]>
  ) => Promise<ReturnType<KeyringMethods[Name]>>
}

/** Page to worker. */
export interface KeyringRequest {
  /** Never used twice in the life of a page. */
  id: number
  method: string
  args: readonly unknown[]
}

/** Worker to page, once for each request. */
export type KeyringReply =
  | { id: number; ok: true; result?: unknown }
  | { id: number; ok: false; error: string }
