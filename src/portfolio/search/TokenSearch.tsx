import './tokenSearch.css'

import { useEffect, useRef, useState } from 'react'

import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { SearchField } from '#app/ui/SearchField.tsx'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { usePortfolio } from '#portfolio/usePortfolio.ts'

import { useSearchT } from './texts.ts'
import { useTokenSearch } from './useTokenSearch.ts'

const SearchHits = lazyScreen(() => import('./SearchHits.tsx').then((file) => file.SearchHits))

/** Its host mounts it anew for each account. */
export function TokenSearch({ account }: { account: WalletAccount }) {
  const t = useSearchT()
  const [text, setText] = useState('')
  const [open, setOpen] = useState(false)
  const [added, setAdded] = useState<readonly string[]>([])
  const search = useTokenSearch(text, account.id, usePortfolio(account).data?.rows ?? [])
  const close = () => setOpen(false)
  const field = useDismiss(close)
  const type = (typed: string) => {
    setText(typed)
    setOpen(typed !== '')
  }
  return (
    <div ref={field} className="token-search" role="search">
      <div onFocus={() => setOpen(true)}>
        <SearchField label={t('search.placeholder')} value={text} onChange={type} />
      </div>
      {open && search && (
        <div className="token-search__hits z-group">
          <SearchHits
            {...search}
            account={account}
            added={added}
            onAdded={(key) => setAdded((keys) => [...keys, key])}
            onLeave={close}
          />
        </div>
      )}
    </div>
  )
}

/** On Escape, and on a press outside the element that gets the returned ref. */
function useDismiss(onDismiss: () => void) {
  const inside = useRef<HTMLDivElement>(null)
  const dismiss = useLatestCallback(onDismiss)
  useEffect(() => {
    const press = ({ target }: MouseEvent) => inside.current?.contains(target as Node) || dismiss()
    const key = (event: KeyboardEvent) => event.key === 'Escape' && !event.isComposing && dismiss()
    document.addEventListener('mousedown', press)
    document.addEventListener('keydown', key)
    return () => {
      document.removeEventListener('mousedown', press)
      document.removeEventListener('keydown', key)
    }
  }, [dismiss])
  return inside
}
