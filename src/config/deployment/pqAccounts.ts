import { profile } from './profile.ts'

type Address = `0x${string}`

interface PqContracts {
  /** Creates the accounts; with the implementation, part of every account's address. */
  readonly factory: Address
  /** The code that every account delegates to. */
  readonly implementation: Address
  /** Checks the accounts' signatures. */
  readonly verifier: Address
  /** Makes a swap revert that delivers too little. */
  readonly balanceFloor: Address
}

/**
 * The contracts of `world/contracts/pq`, at the same addresses on Monad and Ethereum. They aren't deployed in public
 * yet, so there the accounts can't be paid.
 */
export const PQ_CONTRACTS: PqContracts | undefined =
  profile === 'local'
    ? {
        factory: '0x7a656c7661722D7071000000000000000000FaC7',
        implementation: '0x7a656C7661722D707100000000000000000AcC07',
        verifier: '0x7a656C7661722d707100000000000000000C1000',
        balanceFloor: '0x7a656C7661722D7071000000000000000000F100',
      }
    : undefined

/** Empty while it isn't deployed. */
export const PQ_VAULT_PROGRAM_ID: string =
  profile === 'local' ? 'PQVau1t111111111111111111111111111111111111' : ''
