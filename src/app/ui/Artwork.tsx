import { useState } from 'react'

import { isSilent } from '#lib/http/serviceFetch.ts'

import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'

/** A square picture from outside. Dots stand there while it loads, when it fails, and in privacy mode. */
export function Artwork({ url, icon = 'nfts' }: { url: string | undefined; icon?: IconName | undefined }) {
  const [failed, setFailed] = useState<string>()
  const local = url !== undefined && /^(?:data:image\/|blob:)/.test(url)
  return (
    <span className="z-art">
      <Icon name={icon} />
      {url && url !== failed && (local || !isSilent('image')) && (
        <img
          src={url}
          alt=""
          loading="lazy"
          decoding="async"
          referrerPolicy="no-referrer"
          onError={() => setFailed(url)}
        />
      )}
    </span>
  )
}
