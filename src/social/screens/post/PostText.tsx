import { useMemo } from 'react'

import { FoldedText } from '#app/ui/talk/FoldedText.tsx'
import { cleanText } from '#core/social/cleanText.ts'
import { type PostToken, tokenizePostText } from '#core/social/post/tokenizePostText.ts'
import { shortAddress } from '#lib/format/address.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { useSection } from '#social/screens/useSection.ts'

import { splitAtLinks, TextLink } from './TextLink.tsx'
import { usePostT } from './texts.ts'

/** A stranger's text. The tokens and addresses in it lead to buying, where they are looked into first. */
export function PostText({
  text,
  links = false,
}: {
  text: string
  /** The links in it lead on, too: for posts from where links are usual. */
  links?: boolean
}) {
  const t = usePostT()
  const tokens = useMemo(() => {
    const parts = links ? splitAtLinks(cleanText(text)) : [cleanText(text)]
    return parts.flatMap((part, at): (PostToken | { kind: 'link'; text: string })[] =>
      at % 2 === 0 ? tokenizePostText(part) : [{ kind: 'link', text: part }],
    )
  }, [text, links])
  return (
    <FoldedText more={t('text.showMore')} less={t('text.showLess')}>
      {tokens.map((token, at) =>
        token.kind === 'link' ? <TextLink key={at} href={token.text} /> : <Piece key={at} token={token} />,
      )}
    </FoldedText>
  )
}

function Piece({ token }: { token: PostToken }) {
  const t = usePostT()
  const { onBuyToken } = useSection()
  if (token.kind === 'text') return token.text
  const known = tokensForChain('monad').filter(({ address }) => address !== 'native')
  if (token.kind === 'cashtag') {
    const listed = known.find(({ symbol }) => symbol.toUpperCase() === token.symbol)
    if (!listed) return token.text
    return (
      <button type="button" onClick={() => onBuyToken(listed.address, 'monad')}>
        {token.text}
      </button>
    )
  }
  const listed =
    token.kind === 'evm'
      ? known.find(({ address }) => address.toLowerCase() === token.address.toLowerCase())
      : undefined
  const address = shortAddress(token.address)
  return (
    <button
      type="button"
      title={t('text.scanTitle')}
      onClick={() => (listed ? onBuyToken(listed.address, 'monad') : onBuyToken(token.address))}
    >
      {listed
        ? t('text.tokenListed', { address, symbol: listed.symbol })
        : t('text.tokenUnverified', { address })}
    </button>
  )
}
