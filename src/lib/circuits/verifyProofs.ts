/*
 * Checks proofs one after another on one single-threaded backend and returns a boolean for each,
 * in the order given. The joined bytes of a proof are cut back into the 32-byte fields the backend
 * takes, and each public input becomes 32 big-endian bytes again. A proof that doesn't verify
 * gives false, and the next one is still checked.
 */
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'

import type { CircuitArtifact } from './CircuitArtifact.ts'
import { startHonk, verifyHonk } from './honkBackend.ts'
import type { ProverHome } from './ProverHome.ts'
import type { CircuitProof } from './proveInputs.ts'

const FIELD_BYTES = 32

/** Says of each proof whether it holds. One that can't be read is a bad one. `onCheck` hears which is next. */
export async function verifyProofs(
  { vk }: Pick<CircuitArtifact, 'vk'>,
  proofs: readonly Pick<CircuitProof, 'proof' | 'publicInputs'>[],
  home: ProverHome,
  onCheck: (at: number) => void,
): Promise<boolean[]> {
  const [g1, g2] = await Promise.all([home.read('verifier-points.bin'), home.read('g2.bin')])
  // These points are uncompressed, 64 bytes each, so the file's length gives their count.
  const backend = await startHonk(home.codePath, { g1, count: g1.length / 64, g2 }, 1)
  try {
    const verificationKey = base64ToBytes(vk)
    const verified: boolean[] = []
    for (const [at, { proof, publicInputs }] of proofs.entries()) {
      onCheck(at)
      // Rounding up keeps a remainder as a shorter last field: 70 bytes become 32, 32 and 6.
      const fields = Array.from({ length: Math.ceil(proof.length / FIELD_BYTES) }, (_, field) =>
        proof.slice(field * FIELD_BYTES, (field + 1) * FIELD_BYTES),
      )
      const inputs = publicInputs.map((value) => toBigEndian(value, FIELD_BYTES))
      verified.push(await verifyHonk(backend, verificationKey, { proof: fields, publicInputs: inputs }))
    }
    return verified
  } finally {
    await backend.destroy()
  }
}
