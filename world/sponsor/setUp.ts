/*
 * Puts the contracts for sponsored transactions on Monad, gives the relayer its money and serves
 * the relay as a backend. The relay relies on all of it: the entry point for operations, the
 * delegator for delegations and the escrow for claims.
 */
import { DelegationManager, EIP7702StatelessDeleGator } from '@metamask/delegation-abis'
import * as code from '@metamask/delegation-abis/bytecode'
import { parseEther } from 'viem'
import { entryPoint07Address } from 'viem/account-abstraction'

import { contract } from '#world/contracts/compile.ts'
import { setUp as entryPoint } from '#world/evm/entryPoint.ts'
import { addressFor, place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import type { Ground } from '#world/ground.ts'

import { DELEGATOR, PAY_LINK_ESCROW } from './places.ts'
import { relay } from './relay.ts'
import { createRelayer, RELAYER } from './relayer.ts'

/** Free gas and pay links on Monad: the published entry point 0.7 and delegator, our escrow, and a sponsor with money. */
export async function setUp(ground: Ground) {
  const { onEvm, backend, evm } = ground
  await ground.use(entryPoint)
  onEvm('monad', async (engine) => {
    // Fixed before anything is placed, because the delegator below takes the manager's address as
    // an argument.
    const manager = addressFor('DelegationManager')
    const delegator = { abi: EIP7702StatelessDeleGator, bytecode: code.EIP7702StatelessDeleGator }
    await place(engine, manager, { abi: DelegationManager, bytecode: code.DelegationManager }, [FAUCET])
    await place(engine, DELEGATOR, delegator, [manager, entryPoint07Address])
    await place(engine, PAY_LINK_ESCROW, contract('PayLinkEscrow'))
    // Gas and the senders' deposits are both paid from this balance.
    await engine.send(RELAYER.address, parseEther('10000'))
  })
  const relayer = createRelayer(evm('monad'))
  backend('monad-sponsor', relay(relayer))
  // Handed back so that callers share the relay's own queue and spending count.
  return { relayer }
}
