/*
 * Batches the saves of one moment into few posts. The returned function queues a save and gives a
 * promise for it; a timer then empties the queue, groups it by bucket and packs each group into
 * posts, and each post's answers settle the promises by position.
 */
import { groupBy } from '#lib/groupBy.ts'
import type { PostItem } from '#passwords/core/BucketClient.ts'
import { MAX_POST_ITEMS } from '#passwords/core/constants.ts'

type Save = readonly PostItem[]

interface Waiting<Answer> {
  readonly save: Save
  readonly resolve: (answer: Answer) => void
  readonly reject: (error: unknown) => void
}

/** Saves of one moment share posts, but never with another bucket: nobody learns from one which buckets belong together. */
export function gatherPosts<Answer>(
  send: (saves: readonly Save[]) => Promise<readonly Answer[]>,
): (save: Save) => Promise<Answer> {
  const waiting: Waiting<Answer>[] = []
  const sendTogether = async (group: readonly Waiting<Answer>[]) => {
    try {
      const answers = await send(group.map(({ save }) => save))
      for (const [at, answer] of answers.entries()) group[at]?.resolve(answer)
    } catch (error) {
      for (const { reject } of group) reject(error)
    }
  }
  const sendAll = () => {
    // Emptying the queue first makes the next save the first again, so it sets its own timer.
    const byBucket = groupBy(waiting.splice(0), ({ save }) => save[0]?.bucket)
    for (const group of [...byBucket.values()].flatMap(fill)) void sendTogether(group)
  }
  return (save) =>
    new Promise((resolve, reject) => {
      if (waiting.push({ save, resolve, reject }) === 1) setTimeout(sendAll)
    })
}

/** A save is never divided. */
function fill<Answer>(waiting: readonly Waiting<Answer>[]): Waiting<Answer>[][] {
  const posts: Waiting<Answer>[][] = []
  for (const one of waiting) {
    const last = posts.at(-1)
    // Counts items, not saves: with a maximum of 6, saves of 4, 2 and 1 items become posts of 6
    // and 1.
    const size = [...(last ?? []), one].flatMap(({ save }) => save).length
    if (last && size <= MAX_POST_ITEMS) last.push(one)
    else posts.push([one])
  }
  return posts
}
