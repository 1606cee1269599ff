import { createHash } from 'node:crypto'

import { type Address, encodeFunctionData, keccak256, parseEther, toHex } from 'viem'

import { AGENT_MANUAL } from '#core/agent/manual/manual.ts'
import { contract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'
import { addressFor, place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import type { Ground } from '#world/ground.ts'

export const IDENTITY_REGISTRY: Address = '0x8004A169FB4a3325136EB29fA0ceB6D2e539a432'
export const REPUTATION_REGISTRY: Address = '0x8004BAa17C55a88189AE136b182e5fdA19dE9b63'
const ATTESTATION: Address = '0x7a656c7661722d61747465737400000000000001'
const AGENT_ID = 8004n

/** Three earlier users of the agent: how often they approved and declined. */
const USERS = [
  [5, 0],
  [3, 1],
  [2, 1],
] as const

/** The ERC-8004 registries on Monad with the wallet's agent, its manual's hash, and what others said of it. */
export function setUp({ onEvm, clock }: Ground): void {
  onEvm('monad', async (engine) => {
    const identity = await place(engine, IDENTITY_REGISTRY, contract('agentIdentity/IdentityRegistry'), [
      AGENT_ID,
    ])
    await place(engine, REPUTATION_REGISTRY, contract('agentIdentity/ReputationRegistry'), [
      IDENTITY_REGISTRY,
    ])
    const attestation = await place(engine, ATTESTATION, contract('agentIdentity/Attestation'), [FAUCET])

    const manualHash = `0x${createHash('sha256').update(AGENT_MANUAL).digest('hex')}` as const
    await identity.write('register', ['ipfs://bafkreigh2akiscaildcqabsyg3dfr6chu3fgpregiymsck7e7aqa4s52zy'])
    await identity.write('setMetadata', [AGENT_ID, 'manualHash', manualHash])
    for (const [at, [approved, declined]] of USERS.entries())
      await giveFeedback(engine, addressFor(`agent user ${at}`), approved, declined)
    await attestation.write('report', [
      {
        agentId: AGENT_ID,
        feedbackCount: 12n,
        summaryValue: 8333n,
        summaryDecimals: 2,
        manualHashOnChain: manualHash,
        manualHashPublished: manualHash,
        manualMatches: true,
        attestedAt: BigInt(Math.floor(clock.now() / 1000) - 2 * 3600),
        workflowId: keccak256(toHex('manual check')),
      },
    ])
  })
}

async function giveFeedback(engine: Engine, user: Address, approved: number, declined: number) {
  await engine.many([
    ['anvil_impersonateAccount', [user]],
    ['anvil_setBalance', [user, toHex(parseEther('1'))]],
  ])
  for (let at = 0; at < approved + declined; at++) {
    const data = encodeFunctionData({
      abi: contract('agentIdentity/ReputationRegistry').abi,
      functionName: 'giveFeedback',
      args: [
        AGENT_ID,
        at < approved ? 100n : 0n,
        0,
        'zelvar-receipt',
        '',
        '',
        '',
        keccak256(toHex(`${user} ${at}`)),
      ],
    })
    await engine.ask('eth_sendTransactionSync', [{ from: user, to: REPUTATION_REGISTRY, data }])
  }
}
