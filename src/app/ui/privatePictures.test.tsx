import { cleanup, render } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'

import { silenceServices } from '#lib/http/serviceFetch.ts'

import { OutsideImage } from './OutsideImage.tsx'
import { TokenIcon } from './TokenIcon.tsx'

afterEach(() => {
  cleanup()
  silenceServices()
})

const sources = () => [...document.querySelectorAll('img')].map((image) => image.getAttribute('src'))

test.each(['https://stranger.example/a.png', '//stranger.example/a.png'])(
  'in privacy mode nobody hears who looks at %s',
  (url) => {
    const pictures = (
      <>
        <OutsideImage url={url} />
        <TokenIcon symbol="GLOW" chainId="monad" address={`0x${'12'.repeat(20)}`} imageUrl={url} />
      </>
    )
    render(pictures)
    expect(sources()).toEqual([url, url])
    cleanup()
    silenceServices('image')
    render(pictures)
    expect(sources()).toEqual([])
  },
)
