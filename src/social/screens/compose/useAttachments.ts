/*
 * Keeps the files attached to a post and prepares in the background those that need it. `attach`
 * adds entries and starts `prepare`, which merges progress and result into its entry by `key`.
 * Each run has a controller in `running`; removing, clearing and unmounting abort it, and an
 * aborted run no longer reports its result. Entries in `earlier` that were still being prepared
 * are started over on mount.
 */
import { useEffect, useRef, useState } from 'react'

import { noteActivity } from '#app/session/useWalletStore.ts'
import { toast } from '#app/ui/toast.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { isUserError } from '#lib/UserError.ts'

import { type Attachment, isPrepared, pickFiles } from './attachments.ts'
import { composeT } from './texts.ts'

/**
 * Counted for the whole module, so keys stay distinct even when entries of an earlier composer
 * come back through `earlier`.
 */
let lastKey = 0

/** The files of a post that is being written, also `earlier`. Each is freed of its metadata while the person writes on. */
export function useAttachments(earlier: readonly Attachment[]) {
  const [attached, setAttached] = useState(earlier)
  const running = useRef(new Map<number, AbortController>())
  const stop = (key: number) => {
    running.current.get(key)?.abort()
    running.current.delete(key)
  }
  useEffect(() => {
    const works = running.current
    return () => {
      for (const work of works.values()) work.abort()
      works.clear()
    }
  }, [])

  // Starts from the newest list, because results arrive long after the render that began the work.
  // A key that is gone changes nothing.
  const change = (key: number, patch: Partial<Attachment>) =>
    setAttached((list) => list.map((one) => (one.key === key ? { ...one, ...patch } : one)))

  const report = (key: number, preparing: number) => {
    // A long film takes minutes, and a lock would lose it.
    noteActivity()
    change(key, { preparing })
  }
  const prepare = async ({ key, picked }: Attachment) => {
    const work = new AbortController()
    running.current.set(key, work)
    const end = (patch: Partial<Attachment>) => {
      if (!work.signal.aborted) change(key, { ...patch, preparing: undefined })
      running.current.delete(key)
    }
    try {
      // Each tool is loaded when a file first needs it. Whatever isn't an image goes to the video
      // one.
      const prepared = picked.type.startsWith('image/')
        ? await (await import('#social/media/cleanImage.ts')).cleanImage(picked)
        : await (
            await import('#social/media/compressVideo.ts')
          ).compressVideo(picked, (preparing) => report(key, preparing), work.signal)
      end({ prepared, note: prepared.kept })
    } catch (error) {
      end({ note: isUserError(error) ? error.message : composeT('compose.notCleaned') })
    }
  }

  const resume = useLatestCallback(() => {
    for (const one of attached) if (one.preparing !== undefined) void prepare(one)
  })
  useEffect(resume, [resume])

  const attach = (files: readonly File[]) => {
    const { fit, refused } = pickFiles(files, attached.length)
    for (const name of refused) toast(composeT('compose.badType', { name }), 'alert', 4000)
    const added = fit.map((picked): Attachment => ({
      key: ++lastKey,
      picked,
      ...(isPrepared(picked) ? { asPicked: false, preparing: 0 } : { asPicked: true }),
    }))
    setAttached([...attached, ...added])
    // The check is against `undefined` because 0 already means that work is due, with nothing done
    // yet.
    for (const one of added) if (one.preparing !== undefined) void prepare(one)
  }
  const remove = (key: number) => {
    stop(key)
    setAttached((list) => list.filter((one) => one.key !== key))
  }
  const clear = () => {
    for (const { key } of attached) stop(key)
    setAttached([])
  }
  return {
    attached,
    attach,
    remove,
    clear,
    choose: (key: number, asPicked: boolean) => change(key, { asPicked }),
  }
}
