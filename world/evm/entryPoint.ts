import { EntryPoint } from '@metamask/delegation-abis'
import * as code from '@metamask/delegation-abis/bytecode'
import { entryPoint07Address } from 'viem/account-abstraction'

import type { Ground } from '#world/ground.ts'

import { place } from './place.ts'

/** The published entry point 0.7 of ERC-4337, where smart accounts run their operations. */
export function setUp({ onEvm }: Ground): void {
  for (const network of ['monad', 'ethereum'])
    onEvm(network, async (engine) => {
      await place(engine, entryPoint07Address, { abi: EntryPoint, bytecode: code.EntryPoint })
    })
}
