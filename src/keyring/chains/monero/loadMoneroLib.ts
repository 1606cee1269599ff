interface MoneroCore {
  decodeAddress: (address: string, network: 'MAINNET') => { isSubaddress: boolean }
  createTransaction: (order: {
    /** The amount is in XMR, as text. A sweep takes the number 0. */
    destinations: { to_address: string; send_amount: string | 0 }[]
    shouldSweep: boolean
    address: string
    privateViewKey: string
    privateSpendKey: string
    publicSpendKey: string
    priority: number
    nettype: 'MAINNET'
    unspentOuts: unknown
    randomOutsCb: (inputs: number) => Promise<unknown>
  }) => Promise<{
    used_fee: string
    /** Fee included. */
    total_sent: string
    /** Missing, without an error, when the fee that the core estimated turns out too low. */
    serialized_signed_tx?: string
    tx_hash: string
    tx_key: string
  }>
}

let core: Promise<MoneroCore> | undefined

/** Several megabytes of WebAssembly, so it is loaded only where a transaction is built. */
export const loadMoneroLib = (): Promise<MoneroCore> => (core ??= load())

async function load(): Promise<MoneroCore> {
  // @ts-expect-error The package brings no types.
  const { default: open } = (await import('@mymonero/mymonero-monero-client')) as {
    default: () => Promise<MoneroCore>
  }
  return open()
}
