/*
 * Publishes an account's meta-address on Monad from its mail key, as a post in the key's own
 * bucket and as an entry in the public register. Both ways start at `publisher`, which reads the
 * current rotation and derives the entries from the view keys. The steps that `runJob` gets do so
 * separately, when they are sent, so neither relies on what the other has read. A step that finds
 * nothing to do sends nothing and gives undefined.
 */
import { encodeFunctionData } from 'viem'

import type { WithReceipt } from '#chains/evm/followCall.ts'
import { hasCode } from '#chains/evm/hasCode.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { type MailSender, postEnvelope } from '#chains/mail/mailWrites.ts'
import { currentMaxFee, monadChain, monadClient } from '#chains/mail/monadChain.ts'
import { STEALTH_REGISTRY_ABI } from '#core/privacy/stealth/stealthContracts.ts'
import { type MetaPostEntry, encodeMetaPost, stealthMetaTopic } from '#core/privacy/stealth/stealthRecords.ts'
import { STEALTH_SCHEME_HYBRID } from '#core/privacy/stealth/stealthSchemes.ts'
import { STEALTH_REGISTRY_ADDRESS } from '#core/privacy/stealthRegistry.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import type { OnProgress } from '#lib/outcome.ts'
import { type JobOutcome, type JobStep, runJob } from '#lib/runJob.ts'
import { mailCostWei } from '#messaging/identity/mailGas.ts'
import { freshMailSettings } from '#messaging/identity/mailSettings.ts'

import { metaEntries, viewSide } from './ownMeta.ts'
import { registeredMeta } from './publishedMeta.ts'
import type { StealthAccount } from './StealthAccount.ts'
import { stealthT as t } from './texts.ts'

/**
 * From the mail key into its bucket, in the hybrid scheme also into the public register. Publishing the same again
 * changes nothing. Never throws.
 */
export function publishMeta(
  account: StealthAccount,
  onProgress?: OnProgress,
): Promise<JobOutcome<WithReceipt>> {
  return runJob([postStep(account), listStep(account)], { onProgress })
}

/** Only the register, for a mail key that had no MON left for it. Never throws. */
export function listMeta(account: StealthAccount, onProgress?: OnProgress): Promise<JobOutcome<WithReceipt>> {
  return runJob([listStep(account)], { onProgress })
}

/** Only the bucket, which is where those look who know the name. */
export async function postMeta(account: StealthAccount, onProgress: OnProgress = () => undefined) {
  const { sender, entries } = await publisher(account, onProgress)
  // The topic comes from the address of the same rotation that the sender carries. Readers count
  // only posts that the bucket's owner has sent, so the two must not differ.
  const topic = stealthMetaTopic(await sender.keyring.mailAddress(sender.accountId, sender.rotation))
  return postEnvelope(sender, topic, bytesTo0x(encodeMetaPost(entries)))
}

/** What that takes of the mail key at most. */
export async function postMetaCost(account: StealthAccount): Promise<bigint> {
  // Covers the post alone, measured by its encoded length; the register's transaction isn't in it.
  const [side, fee] = await Promise.all([viewSide(account), currentMaxFee()])
  return mailCostWei(encodeMetaPost(metaEntries(side)).length, fee)
}

const postStep = (account: StealthAccount): JobStep<WithReceipt> => ({
  label: t('publishing'),
  leaves: t('published'),
  idempotent: true,
  send: (watch) => postMeta(account, watch),
})

const listStep = (account: StealthAccount): JobStep<WithReceipt> => ({
  label: t('registering'),
  idempotent: true,
  send: async (watch) => {
    const { sender, entries } = await publisher(account, watch)
    // An imported key offers no hybrid entry. Then this is undefined, and the step ends without a
    // transaction.
    const hybrid = entries.find(({ schemeId }) => schemeId === STEALTH_SCHEME_HYBRID)
    return hybrid && registerStealthMeta(sender, hybrid)
  },
})

/**
 * The settings are read afresh, since the rotation decides which mail key signs and under which
 * address the keys are found.
 */
async function publisher({ accountId, keyring }: StealthAccount, onProgress: OnProgress) {
  const { rotation } = await freshMailSettings()
  const sender: MailSender = { accountId, keyring, rotation, onProgress }
  return { sender, entries: metaEntries(await viewSide({ accountId, keyring })) }
}

/** Nothing to do where the register doesn't exist, or has the meta-address already. */
async function registerStealthMeta(
  { keyring, accountId, rotation, onProgress }: MailSender,
  { schemeId, meta }: MetaPostEntry,
) {
  const address = await keyring.mailAddress(accountId, rotation)
  const own = bytesTo0x(meta)
  // Has to come before the read below, which would fail at an address without code.
  if (!(await hasCode(monadClient(), STEALTH_REGISTRY_ADDRESS))) return undefined
  // This makes a repeat free: an equal entry costs no second transaction. Only the register's
  // answer is lowercased, so `own` must be lowercase already.
  if ((await registeredMeta(address, schemeId)).toLowerCase() === own) return undefined
  const data = encodeFunctionData({
    abi: STEALTH_REGISTRY_ABI,
    functionName: 'registerKeys',
    args: [schemeId, own],
  })
  // The address and the signing call use the same rotation, so the entry is registered for the key
  // that signs it.
  return sendCall({
    chain: monadChain(),
    signer: { address, sign: (transaction) => keyring.mailSignTx(accountId, rotation, transaction) },
    call: { to: STEALTH_REGISTRY_ADDRESS, data },
    onProgress,
  })
}
