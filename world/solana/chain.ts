import { createHash } from 'node:crypto'

import {
  appendTransactionMessageInstructions,
  createKeyPairSignerFromPrivateKeyBytes,
  createTransactionMessage,
  getAddressEncoder,
  getProgramDerivedAddress,
  lamports,
  pipe,
  setTransactionMessageFeePayerSigner,
  setTransactionMessageLifetimeUsingBlockhash,
  signTransactionMessageWithSigners,
  type Address,
  type Blockhash,
  type Instruction,
} from '@solana/kit'
import { getTransferSolInstruction } from '@solana-program/system'
import {
  findAssociatedTokenPda,
  getCreateAssociatedTokenIdempotentInstruction,
  getMintEncoder,
  getMintToCheckedInstruction,
  TOKEN_PROGRAM_ADDRESS,
} from '@solana-program/token'
import { parseUnits } from 'viem'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { answerCalls } from '#world/jsonRpc.ts'
import { TOKEN_2022 } from './accounts.ts'
import { createLedger } from './ledger.ts'
import { MINTS } from './mints.ts'
import { solanaMethods } from './rpc.ts'

const NAMES = 'namesLPneVptA9Z5rqUDD9tMTWEJwofgaYwp8cawRkX' as Address
const SOL_DOMAIN = '58PwtjSDuFHuUkYjH9BYnnQKHfwo9reZhC2zMJv9JPkx' as Address

export function solanaChain(clock: Clock): Chain {
  let started: ReturnType<typeof start> | undefined
  const engine = () => (started ??= start(clock))
  return {
    title: 'Solana',
    symbol: 'SOL',
    transaction: async (id) => {
      const found = (await started)?.ledger.landed.find(({ signature }) => signature === id)
      return (
        found && {
          failed: found.failed !== undefined,
          facts: {
            Transaction: id,
            ...(found.failed ? { Error: found.failed.text } : {}),
            From: found.accounts[0] ?? '',
            Slot: String(found.slot),
            Time: new Date(found.blockTimeMs).toUTCString(),
          },
        }
      )
    },
    transactionsOf: async (address) =>
      ((await started)?.ledger.landed ?? [])
        .filter(({ accounts }) => accounts.includes(address))
        .map(({ signature }) => signature),
    answer: async ({ body }) => answerCalls(body, (await engine()).methods),
    fund: async (to, amount, symbol = 'SOL') => (await engine()).pay(to as Address, amount, symbol),
    name: async (name, owner) => {
      const { svm } = (await engine()).ledger
      const [address, data] = await nameRecord(name, owner as Address)
      const rent = lamports(svm.minimumBalanceForRentExemption(BigInt(data.length)))
      const space = BigInt(data.length)
      svm.setAccount({ address, data, executable: false, lamports: rent, programAddress: NAMES, space })
    },
    mining: async (on) => (await engine()).ledger.mining(on),
    mine: async (blocks) => (await engine()).ledger.mine(blocks),
  }
}

async function start(clock: Clock) {
  const ledger = createLedger(clock)
  const { svm } = ledger
  const faucet = await createKeyPairSignerFromPrivateKeyBytes(createHash('sha256').update('faucet').digest())
  const space = (data: ArrayLike<number>) => ({ space: BigInt(data.length), executable: false })
  svm.setAccount({
    address: faucet.address,
    data: new Uint8Array(),
    ...space([]),
    lamports: lamports(10n ** 18n),
    programAddress: '11111111111111111111111111111111' as Address,
  })
  for (const { address, decimals, program } of MINTS) {
    const data = getMintEncoder().encode({
      mintAuthority: faucet.address,
      supply: 0n,
      decimals,
      isInitialized: true,
      freezeAuthority: null,
    })
    svm.setAccount({
      address: address as Address,
      data: new Uint8Array(data),
      ...space(data),
      lamports: lamports(svm.minimumBalanceForRentExemption(BigInt(data.length))),
      programAddress: program === 'token' ? TOKEN_PROGRAM_ADDRESS : TOKEN_2022,
    })
  }

  const payment = async (to: Address, amount: string, symbol: string): Promise<Instruction[]> => {
    if (symbol === 'SOL')
      return [getTransferSolInstruction({ source: faucet, destination: to, amount: parseUnits(amount, 9) })]
    const mint = MINTS.find((one) => one.symbol === symbol || one.address === symbol)
    if (!mint) throw new Error(`Solana has no ${symbol} here`)
    const tokenProgram = mint.program === 'token' ? TOKEN_PROGRAM_ADDRESS : TOKEN_2022
    const place = { owner: to, mint: mint.address as Address, tokenProgram }
    const [ata] = await findAssociatedTokenPda(place)
    return [
      getCreateAssociatedTokenIdempotentInstruction({ payer: faucet, ata, ...place }),
      getMintToCheckedInstruction(
        {
          mint: place.mint,
          token: ata,
          mintAuthority: faucet,
          amount: parseUnits(amount, mint.decimals),
          decimals: mint.decimals,
        },
        { programAddress: tokenProgram },
      ),
    ]
  }

  return {
    ledger,
    methods: solanaMethods(ledger),
    /** A real payment, so that the receiver's history knows it. */
    pay: async (to: Address, amount: string, symbol: string): Promise<string> => {
      const instructions = await payment(to, amount, symbol)
      const { blockhash, lastValidBlockHeight } = ledger.blockhash(true) // two equal payments are two transactions
      const lifetime = {
        blockhash: blockhash as Blockhash,
        lastValidBlockHeight: BigInt(lastValidBlockHeight),
      }
      const transaction = await signTransactionMessageWithSigners(
        pipe(
          createTransactionMessage({ version: 'legacy' }),
          (message) => setTransactionMessageFeePayerSigner(faucet, message),
          (message) => setTransactionMessageLifetimeUsingBlockhash(lifetime, message),
          (message) => appendTransactionMessageInstructions(instructions, message),
        ),
      )
      const { failed } = ledger.attempt(transaction)
      if (failed) throw new Error(`Solana: the world's own payment would fail: ${failed.text}`)
      return ledger.take(transaction)
    },
  }
}

/** The account that the name service keeps for `alice.sol`: parent, owner and class, 32 bytes each. */
async function nameRecord(name: string, owner: Address): Promise<[Address, Uint8Array]> {
  const bytes = getAddressEncoder()
  const label = name.toLowerCase().replace(/\.sol$/, '')
  const hashed = createHash('sha256').update(`SPL Name Service${label}`).digest()
  const none = new Uint8Array(32)
  const seeds = [hashed, none, bytes.encode(SOL_DOMAIN)]
  const [address] = await getProgramDerivedAddress({ programAddress: NAMES, seeds })
  return [address, Uint8Array.from([...bytes.encode(SOL_DOMAIN), ...bytes.encode(owner), ...none])]
}
