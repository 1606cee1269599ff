import { mediaUrl } from '#config/deployment/lens.ts'
import { type PostMedia, POST_MAX_BYTES, encodePost } from '#core/social/post/postBlob.ts'
import { POST_MIME_TYPES } from '#core/social/post/postManifest.ts'
import { lensTopic } from '#core/social/records/topics.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'
import { chunkPost, planChunks } from '#social/inscription/chunks.ts'
import { estimateInscriptionCost } from '#social/inscription/inscriptionGas.ts'
import { inscriptionsLive } from '#social/inscription/inscriptionContract.ts'
import { listPostsUnder } from '#social/inscription/readPosts.ts'
import { readStored } from '#social/inscription/unfinishedPosts.ts'
import { currentMaxFee } from '#chains/mail/monadChain.ts'
import type { Persona } from '#social/personas/Persona.ts'
import { personaAddress, personaBalance } from '#social/personas/personaAddress.ts'

import type { LensFeedPost } from './hosted/lensFeedFile.ts'
import { keepText } from './hosted/lensPostTexts.ts'
import { lensT } from './screens/texts.ts'

/** A copy of a Lens post as it would be inscribed on Monad. */
export interface Keep {
  readonly is: 'ready'
  readonly blob: Uint8Array
  readonly pictures: number
  /** Pictures that couldn't be fetched or freed of their metadata. */
  readonly dropped: number
  /** The number of transactions left to send. */
  readonly transactions: number
  /** The cost of these, in wei, as `balance`; undefined while unknown. */
  readonly cost: bigint | undefined
  readonly balance: bigint | undefined
}

const MOST_PICTURE_BYTES = 12 * 1024 * 1024
const TIMEOUT_MS = 30_000

/** Throws when nothing can be said about the post; a picture that fails only stays out. */
export async function prepareKeep(
  persona: Persona,
  post: LensFeedPost,
  fetch: Fetch = serviceFetch.image,
): Promise<Keep | { readonly is: 'notLive' | 'already' }> {
  if (!(await inscriptionsLive())) return { is: 'notLive' }
  const address = await personaAddress(persona)
  const { items } = await listPostsUnder(lensTopic(post.id), 50)
  if (items.some(({ author, retracted }) => !retracted && author.toLowerCase() === address.toLowerCase()))
    return { is: 'already' }

  const media: PostMedia<string>[] = []
  for (const link of post.images) {
    try {
      media.push(await cleanPicture(link, fetch))
    } catch (error) {
      console.warn('keep: a picture was left out:', error)
    }
  }
  const blob = encodePost({ text: keepText(post), media, createdAt: post.at, lens: post.id })
  if (blob.length > POST_MAX_BYTES) throw new UserError(lensT('lf.keep.tooLarge'))
  const { root, chunks } = planChunks(chunkPost(blob))
  const total = chunks.length
  // An earlier try may have paid for some of it.
  const stored = total > 1 ? (await readStored(address, root, total)).stored : []
  const missing = chunks.flatMap(({ length }, at) => (stored[at] ? [] : [length]))
  const [fee, balance] = await Promise.all(
    [currentMaxFee(), personaBalance(address)].map((read) => read.catch(() => undefined)),
  )
  return {
    is: 'ready',
    blob,
    pictures: media.length,
    dropped: post.images.length - media.length,
    transactions: total > 1 ? missing.length + 1 : 1,
    cost: fee === undefined ? undefined : estimateInscriptionCost(missing, fee, total),
    balance,
  }
}

async function cleanPicture(link: string, fetch: Fetch): Promise<PostMedia<string>> {
  const response = await fetch(mediaUrl(link), {
    credentials: 'omit',
    referrerPolicy: 'no-referrer',
    signal: AbortSignal.timeout(TIMEOUT_MS),
  })
  const type = (response.headers.get('content-type') ?? '').split(';')[0]?.trim().toLowerCase() ?? ''
  const isPicture = type.startsWith('image/') && POST_MIME_TYPES.some((known) => known === type)
  if (!response.ok || !isPicture) throw new Error('not a picture')
  if (Number(response.headers.get('content-length')) > MOST_PICTURE_BYTES) throw new Error('too large')
  const bytes = await response.blob()
  if (bytes.size === 0 || bytes.size > MOST_PICTURE_BYTES) throw new Error('too large')
  const { cleanImage } = await import('#social/media/cleanImage.ts')
  const { file, mime } = await cleanImage(new File([bytes], 'picture', { type }))
  return { mime, bytes: new Uint8Array(await file.arrayBuffer()) }
}
