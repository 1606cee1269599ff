// A wallet of the Wallet Standard, with Solana's features.

import { base58ToBytes } from '#lib/encoding/base58.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'

import type { Channel } from './channel.ts'
import { walletInfo } from './walletInfo.ts'

const MAINNET = 'solana:mainnet'
const version = '1.0.0'
const supportedTransactionVersions = ['legacy', 0]

interface Account {
  readonly address: string
}
interface Input {
  readonly account: Account
  readonly chain?: string
}
type TransactionInput = Input & { readonly transaction: Uint8Array }
type ChangeListener = (change: { accounts: readonly Account[] }) => void

export function offerSolana({ ask, on }: Channel): void {
  // Holds one account or none. `show` puts a new list in place rather than changing the old one,
  // so a list handed out earlier stays as it was.
  let accounts: readonly Account[] = []
  const listeners = new Set<ChangeListener>()

  function show(address: string | undefined) {
    // A repeated connect or disconnect changes nothing and must not fire a change. When the site
    // disconnects and the event follows, the second call compares undefined with undefined and
    // stops here.
    if (address === accounts[0]?.address) return
    // `signing` is a const further down, so `show` must not run before that line has been reached.
    const features = Object.keys(signing)
    const account = address && { address, publicKey: base58ToBytes(address), chains: [MAINNET], features }
    accounts = account ? [Object.freeze(account)] : []
    for (const listener of listeners) listener({ accounts })
  }

  /** The wallet signs with the connected account, and checks transactions against the main network only. */
  function check(inputs: readonly Input[]) {
    // Goes through the whole batch before anything is asked, so one wrong input stops them all.
    // With nothing connected, the right side is undefined and no address matches.
    for (const { account, chain = MAINNET } of inputs) {
      if (account.address !== accounts[0]?.address)
        throw new Error("That account isn't connected to this site.")
      if (chain !== MAINNET) throw new Error(`ZELVAR doesn't support ${chain}.`)
    }
  }

  // Asks for the next input only once the last is answered. If one is refused, the rest are never
  // asked, and the outputs so far are lost with the rejection.
  async function oneByOne<In extends Input, Out>(inputs: readonly In[], sign: (input: In) => Promise<Out>) {
    check(inputs)
    const outputs: Out[] = []
    for (const input of inputs) outputs.push(await sign(input))
    return outputs
  }

  const signing = {
    'solana:signMessage': {
      version,
      signMessage: (...inputs: (Input & { message: Uint8Array })[]) =>
        oneByOne(inputs, async ({ message }) => {
          const { signature } = await ask<{ signature: string }>('signMessage', [bytesToBase64(message)])
          // Signatures of messages arrive as base64, those of sent transactions as base58; mixing
          // up the decoders would give wrong bytes.
          return { signedMessage: message, signature: base64ToBytes(signature) }
        }),
    },
    'solana:signTransaction': {
      version,
      supportedTransactionVersions,
      signTransaction: async (...inputs: TransactionInput[]) => {
        check(inputs)
        const wires = inputs.map(({ transaction }) => bytesToBase64(transaction))
        // One input goes out as ['AQ=='] and comes back as a single object, wrapped here to match.
        // Two go out as [['Ag==', 'Aw==']], a single request for the person to answer, and come
        // back as a list. An empty call takes the batch way too.
        const signed =
          wires.length === 1
            ? [await ask<{ transaction: string }>('signTransaction', wires)]
            : await ask<{ transaction: string }[]>('signAllTransactions', [wires])
        return signed.map(({ transaction }) => ({ signedTransaction: base64ToBytes(transaction) }))
      },
    },
    'solana:signAndSendTransaction': {
      version,
      supportedTransactionVersions,
      signAndSendTransaction: async (...inputs: TransactionInput[]) => {
        // The standard has no answer for a batch of which only a part was sent.
        if (inputs.length > 1) throw new Error('ZELVAR sends one transaction at a time.')
        // One input is left at most; with none, the result is an empty list and nothing is asked.
        return oneByOne(inputs, async ({ transaction }) => {
          const sent = await ask<{ signature: string }>('signAndSendTransaction', [
            bytesToBase64(transaction),
          ])
          return { signature: base58ToBytes(sent.signature) }
        })
      },
    },
  }

  const wallet = {
    ...walletInfo,
    version,
    chains: [MAINNET],
    // A getter, because `show` replaces the list: a plain property would stay at the empty one
    // from the start.
    get accounts() {
      return accounts
    },
    features: {
      ...signing,
      'standard:connect': {
        version,
        connect: async ({ silent = false } = {}) => {
          // A silent try can be answered with null, which ends as undefined and shows no account,
          // so the site gets an empty list instead of an error. A refusal throws before `show` and
          // leaves the accounts as they were.
          show((await ask<{ publicKey: string } | null>('connect', [{ silent }]))?.publicKey)
          return { accounts }
        },
      },
      'standard:disconnect': { version, disconnect: () => ask('disconnect').then(() => show(undefined)) },
      'standard:events': {
        version,
        on: (event: string, listener: ChangeListener) => {
          // Other event names are ignored, but still get a function to call for removal.
          if (event === 'change') listeners.add(listener)
          return () => void listeners.delete(listener)
        },
      },
    },
  }
  // The connection can also end from the wallet's side, when the person revokes the site or wipes
  // the wallet.
  on('disconnect', () => show(undefined))

  // Whichever of site and wallet comes second starts the registration.
  const offer = ({ register }: { register: (wallet: object) => unknown }) => void register(wallet)
  // Here `detail` is the site's object with `register`; in the event below it is the function that
  // takes such an object.
  addEventListener('wallet-standard:app-ready', (event) => offer((event as CustomEvent).detail))
  dispatchEvent(new CustomEvent('wallet-standard:register-wallet', { detail: offer }))
}
