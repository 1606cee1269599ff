import { useState } from 'react'

import { isSilent } from '#lib/http/serviceFetch.ts'

/** A stranger's picture, fetched late and without a referrer. Nothing when it fails, and in privacy mode. */
export function OutsideImage({ url, alt = '' }: { url: string | undefined; alt?: string }) {
  const [failed, setFailed] = useState<string>()
  const [loaded, setLoaded] = useState<string>()
  if (!url || url === failed) return null
  if (!/^(?:data:image\/|blob:)/.test(url) && isSilent('image')) return null
  return (
    <img
      className={url === loaded ? 'is-there' : undefined}
      src={url}
      alt={alt}
      draggable={false}
      loading="lazy"
      decoding="async"
      referrerPolicy="no-referrer"
      onLoad={() => setLoaded(url)}
      onError={() => setFailed(url)}
    />
  )
}
