/** Queued for the person. */
export const EVM_SIGN_METHODS: ReadonlySet<string> = new Set([
  'eth_requestAccounts',
  'eth_sendTransaction',
  'personal_sign',
  'eth_signTypedData',
  'eth_signTypedData_v3',
  'eth_signTypedData_v4',
])

/** Answered by a node, without the person. */
export const EVM_READ_METHODS: ReadonlySet<string> = new Set([
  'eth_blockNumber',
  'eth_call',
  'eth_estimateGas',
  'eth_gasPrice',
  'eth_getBalance',
  'eth_getCode',
  'eth_getTransactionByHash',
  'eth_getTransactionReceipt',
  'eth_getTransactionCount',
  'eth_getLogs',
  'eth_getBlockByNumber',
  'eth_getBlockByHash',
  'eth_feeHistory',
  'eth_maxPriorityFeePerGas',
  'eth_getStorageAt',
  'eth_sendRawTransaction',
  'net_version',
  'web3_clientVersion',
])

/** By the names of a normalized request. */
export const NEAR_METHODS: ReadonlySet<string> = new Set([
  'near_signIn',
  'near_signAndSendTransaction',
  'near_signAndSendTransactions',
  'near_signTransaction',
  'near_signMessage',
])

/** By the names of a normalized request. */
export const isConnectRequest = (method: string): boolean =>
  ['eth_requestAccounts', 'connect', 'near_signIn'].includes(method)

export const isTypedDataMethod = (method: string): boolean => /^eth_signTypedData(?:_v[34])?$/.test(method)
