import { secp256k1 } from '@noble/curves/secp256k1.js'
import { describe, expect, test } from 'vitest'

import { zcashOutputScript } from '#core/chains/utxo/outputScript.ts'
import { readLength, readOutput } from '#core/chains/utxo/transactionCodec.ts'
import { zcashSignatureHash } from '#core/chains/zcash/zcashTransaction.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { mutations } from '#keyring/worker/testing/mutations.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'

import { signZcashTx } from './signZcashTx.ts'

const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
const HEIGHT = 3_000_000
const recipient = `a914${'ab'.repeat(20)}87`
const lockingScript = zcashOutputScript(context.accounts()[0]?.zcashAddress ?? '')
const own = bytesToHex(lockingScript)
const valid = {
  inputs: [
    { txid: 'aa'.repeat(32), vout: 1, value: 3_000_000n },
    { txid: 'bb'.repeat(32), vout: 0, value: 4_000_000n },
  ],
  outputs: [
    { scriptHex: recipient.toUpperCase(), value: 5_000_000n },
    { scriptHex: own, value: 1_985_000n },
  ],
}
const sign = async ({ inputs, outputs } = valid, accountId = 'hd:w1:0', nextBranchId?: number) =>
  signZcashTx(context, accountId, inputs, outputs, recipient, HEIGHT, nextBranchId)

function read(hex: string) {
  const reader = new ByteReader(hexToBytes(hex), 'little')
  reader.bytes(16)
  const expiryHeight = reader.u32()
  const scripts = Array.from({ length: readLength(reader) }, () => {
    reader.bytes(36)
    const script = new ByteReader(reader.bytes(readLength(reader)), 'little')
    reader.u32()
    return { signature: script.bytes(script.u8()), publicKey: script.bytes(script.u8()) }
  })
  const outputs = Array.from({ length: readLength(reader) }, () => readOutput(reader))
  return { expiryHeight, scripts, outputs }
}

test('every input is signed by the account', async () => {
  const { expiryHeight, scripts, outputs } = read(await sign())
  expect(expiryHeight).toBe(HEIGHT + 41)
  const transaction = { branchId: 0x37a5165b, expiryHeight, inputs: valid.inputs, lockingScript, outputs }
  expect(
    scripts.map(({ signature, publicKey }, place) =>
      secp256k1.verify(signature.subarray(0, -1), zcashSignatureHash(transaction, place), publicKey, {
        prehash: false,
        format: 'der',
      }),
    ),
  ).toEqual([true, true])
})

describe('a spend is refused', () => {
  const paying = (scriptHex: string, value: bigint) => ({ ...valid, outputs: [{ scriptHex, value }] })
  test.each([
    ['to a third party', paying(recipient.replace('ab', 'ac'), 6_300_000n), 'an output pays neither'],
    [
      'with a fee above a tenth',
      paying(recipient, 6_299_999n),
      'the implied network fee is implausibly large',
    ],
    ['of more than there is', paying(recipient, 7_000_001n), 'outputs exceed inputs'],
  ])('%s', async (_, request, refusal) => {
    await expect(sign(request)).rejects.toThrow(`Refusing to sign: ${refusal}`)
    expect(read(await sign(paying(recipient, 6_300_000n))).outputs).toHaveLength(1)
  })

  test('for an imported key, after the network was looked at', async () => {
    await expect(sign(valid, 'imp:k1')).rejects.toThrow("Imported-key accounts can't hold Zcash")
    await expect(sign(valid, 'imp:k1', 7)).rejects.toThrow('Zcash has upgraded past')
  })
})

test('whatever changes in a request, nothing else is signed than it shows', async () => {
  let signed = 0
  for (const request of mutations(valid)) {
    const hex = await sign(request).catch(() => undefined)
    if (!hex) continue
    signed++
    const outputs = read(hex).outputs.map(({ script, value }) => ({ scriptHex: bytesToHex(script), value }))
    expect(outputs).toEqual(
      request.outputs.map(({ scriptHex, value }) => ({ scriptHex: scriptHex.toLowerCase(), value })),
    )
    expect(outputs.every(({ scriptHex }) => [recipient, own].includes(scriptHex))).toBe(true)
  }
  expect(signed).toBeGreaterThan(10)
})
