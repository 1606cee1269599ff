import { ed25519 } from '@noble/curves/ed25519.js'
import { AccountRole, type Address, type Instruction, getAddressDecoder } from '@solana/kit'

import { CHAINS, type ChainDescriptor } from '#core/chains/chains.ts'
import { WRAPPED_SOL, tokenAccountOf } from '#world/solana/addresses.ts'
import type { World } from '#world/world.ts'

import { type BuildOptions, USDC, USDT, build, someone } from './transactions.ts'

export type WalletInWorld = Awaited<ReturnType<typeof walletInWorld>>

export async function walletInWorld(world: World, origin: string) {
  const solana = await world.solana()
  const { secretKey, publicKey } = ed25519.keygen()
  const owner = getAddressDecoder().decode(publicKey)
  const stranger = someone()
  const party = async (address: Address) => {
    await world.fund('solana', address, '5')
    for (const [amount, mint] of [
      ['10', USDC],
      ['10', USDT],
      ['1', WRAPPED_SOL],
    ] as const)
      await world.fund('solana', address, amount, mint)
    const of = (mint: Address) => tokenAccountOf(address, mint)
    return { address, usdc: of(USDC), usdt: of(USDT), wsol: of(WRAPPED_SOL) }
  }
  const [me, they] = [await party(owner), await party(stranger)]
  const chain = {
    ...CHAINS.find(({ id }) => id === 'solana'),
    rpcs: [`${origin}/x/solana-1`],
  } as ChainDescriptor
  const signed: Uint8Array[] = []

  return {
    me,
    they,
    chain,
    solana,
    signed,
    account: { id: 'hd:0', solanaAddress: owner },
    keyring: {
      signSolanaMessage: async (_: string, message: Uint8Array) => {
        signed.push(message)
        return ed25519.sign(message, secretKey)
      },
    },
    build: (instructions: readonly Instruction[], options: BuildOptions = {}) =>
      build(owner, instructions, { blockhash: solana.ledger.blockhash(true).blockhash, ...options }),
    /** Only a simulation shows the inner instructions. */
    viaProgram: (calls: () => readonly Instruction[]): Instruction => {
      const programAddress = someone()
      solana.addModel(programAddress, (_, { call }) => calls().forEach((one) => call(one)))
      const accounts = calls().flatMap((one) => [
        ...(one.accounts ?? []),
        { address: one.programAddress, role: AccountRole.READONLY },
      ])
      return { programAddress, accounts }
    },
    tokensIn: (address: Address) => {
      const found = solana.ledger.svm.getAccount(address)
      return found.exists && found.data.length > 0 ? Buffer.from(found.data).readBigUInt64LE(64) : undefined
    },
  }
}
