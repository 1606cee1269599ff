/*
 * Signs the example message of EIP-712 and compares the whole signature with a fixed one, which
 * works because the signature is deterministic. Any slip in encoding types, domain or message
 * would change the hash, and with it the result.
 */
import { expect, test } from 'vitest'

import { testContext } from '#keyring/worker/testing/testContext.ts'

import { signTypedData } from './signTypedData.ts'

// The example of the standard itself, signed with the hash of "cow" as the key.
const COW = 'c85ef7d79691fe79573b1a7064c19c1a9819ebdbd1faaab1a8ec92344438aaf4'
/**
 * The domain's own type is listed among the others here, and `Person` is nested in `Mail`, so the
 * example covers both.
 */
const mail = {
  types: {
    EIP712Domain: [
      { name: 'name', type: 'string' },
      { name: 'version', type: 'string' },
      { name: 'chainId', type: 'uint256' },
      { name: 'verifyingContract', type: 'address' },
    ],
    Person: [
      { name: 'name', type: 'string' },
      { name: 'wallet', type: 'address' },
    ],
    Mail: [
      { name: 'from', type: 'Person' },
      { name: 'to', type: 'Person' },
      { name: 'contents', type: 'string' },
    ],
  },
  primaryType: 'Mail',
  domain: {
    name: 'Ether Mail',
    version: '1',
    chainId: 1,
    verifyingContract: '0xCcCCccccCCCCcCCCCCCcCcCccCcCCCcCcccccccC',
  },
  message: {
    from: { name: 'Cow', wallet: '0xCD2a3d9F938E13CD947Ec05AbC7FE734Df8DD826' },
    to: { name: 'Bob', wallet: '0xbBbBBBBbbBBBbbbBbbBbbbbBBbBbbbbBbBbbBBbB' },
    contents: 'Hello, Bob!',
  },
}

test("the standard's example is signed as the standard says", async () => {
  // The id "cow" makes the account "imp:cow".
  const context = await testContext([{ id: 'cow', name: 'Imported 1', kind: 'evm', secret: COW }])
  // The 65 bytes are r, s and a last byte of 0x1c, which is 28: 27 plus a recovery bit of 1.
  expect(await signTypedData(context, 'imp:cow', JSON.stringify(mail))).toBe(
    '0x4355c47d63924e8a72e509b65029052eb6c299d53a04e167c5775fd466751c9d07299936d304c153f6443dfa05f40ff007d72911b6f72307f996231605b915621c',
  )
})
