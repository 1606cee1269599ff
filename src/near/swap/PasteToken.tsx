import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { isNearTokenId } from '#core/chains/addressClass.ts'
import { isJustHootToken } from '#core/chains/near/justHootVersion.ts'
import { nearTokenMetaQuery } from '#near/nearTokenMetaQuery.ts'

import { useNearSwapT } from './texts.ts'

export function PasteToken({ onBuy }: { onBuy: (tokenId: string) => void }) {
  const t = useNearSwapT()
  const [text, setText] = useState('')
  const id = text.trim().toLowerCase()
  const isId = isNearTokenId(id)
  const { data: found, isError } = useQuery({ ...nearTokenMetaQuery(id), enabled: isId, retry: false })
  const error = isId ? isError && t('swap.paste.notToken') : id !== '' && t('swap.paste.invalid')
  const note = found
    ? isJustHootToken(id) && t('swap.paste.justHoot')
    : isId && !isError && t('swap.paste.reading')
  return (
    <>
      <TextField
        code
        label={t('swap.paste.label')}
        placeholder={t('swap.paste.placeholder')}
        value={text}
        onChange={setText}
        onEnter={() => found && onBuy(id)}
        error={error || undefined}
        note={note || undefined}
      />
      {found && (
        <Rows>
          <Row name={t('swap.paste.buy', found)} note={id} go onClick={() => onBuy(id)} />
        </Rows>
      )}
    </>
  )
}
