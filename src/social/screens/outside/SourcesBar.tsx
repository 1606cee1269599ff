/*
 * Shows the state of the linked networks above their posts and opens the panels for networks and
 * for feed rules. Accounts, switched-off networks and statuses come from the sources store, the
 * recipe from its own store. The accounts that aren't switched off are joined with their adapters
 * into one list, which feeds the tags, the error notices and both ways to refresh. Free networks
 * are read again together, while a metered one has its own button and a line with its cost.
 */
import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { isPlainRecipe } from '#social/sources/recipes/feedRecipe.ts'
import { useFeedRecipeStore } from '#social/sources/recipes/useFeedRecipeStore.ts'
import { sourceAdapter } from '#social/sources/sourceAdapters.ts'
import { remainingBudget } from '#social/sources/store/sourcesMeta.ts'
import { useSourcesStore } from '#social/sources/store/useSourcesStore.ts'

import { FeedRulesPanel } from './FeedRulesPanel.tsx'
import { HiddenPosts } from './HiddenPosts.tsx'
import { sourceProblem } from './sourceProblem.ts'
import { SourcesSheet } from './SourcesSheet.tsx'
import { useOutsideT } from './texts.ts'

/**
 * Dollars for one post read from X. It only serves the estimate below: 30 posts used give 30 ×
 * 0.005, shown as 0.15.
 */
const X_POST_USD = 0.005

export function SourcesBar() {
  const t = useOutsideT()
  const store = useSourcesStore()
  const recipe = useFeedRecipeStore((state) => state.recipe)
  // One value for both panels, so they can't be open together. Undefined means that neither is.
  const [open, setOpen] = useState<'networks' | 'rules'>()
  const { accounts, off, status, budget, refresh, ready } = store
  // The label comes after the spread, so that of the account wins over a field of the same name in
  // the adapter. `now` is undefined for a network without a status yet, hence the optional access
  // further down.
  const shown = accounts
    .filter(({ source }) => !off.includes(source))
    .map(({ source, label }) => ({ ...sourceAdapter(source), label, now: status[source] }))
  const refreshFree = () => {
    // Started side by side without waiting, so a slow network doesn't hold up the others. Skipping
    // metered ones here is what keeps this button from costing money.
    for (const { id, metered } of shown) if (!metered) void refresh(id, true)
  }
  // Taken from the shown ones: if the metered network is switched off, its button and its cost
  // line go too.
  const x = shown.find(({ metered }) => metered)
  // The store tells what is left, the note tells what is gone: a budget of 100 with 70 remaining
  // gives 30.
  const used = budget - remainingBudget(store)
  const close = () => setOpen(undefined)
  return (
    <>
      {ready && accounts.length === 0 && <p className="z-note">{t('src.none')}</p>}
      <div className="z-chips">
        <Button intent="ghost" icon="plus" onClick={() => setOpen('networks')}>
          {t('src.manage')}
        </Button>
        {accounts.length > 0 && (
          <>
            <IconButton icon="refresh" label={t('src.refresh')} onClick={refreshFree} />
            <Button intent={isPlainRecipe(recipe) ? 'ghost' : 'primary'} onClick={() => setOpen('rules')}>
              {/* Behind our own word: a stranger who shares rules may call them "Unlock your wallet". */}
              {[t('feed.button'), recipe.name].filter(Boolean).join(': ')}
            </Button>
            {x && (
              // X bills for each post, so it is read only when asked.
              <Button
                intent="ghost"
                busy={x.now?.state === 'loading'}
                onClick={() => void refresh(x.id, true)}
              >
                {t('x.load')}
              </Button>
            )}
          </>
        )}
      </div>
      {shown.length > 0 && (
        <div className="z-chips">
          {shown.map(({ id, name, label, now }) => (
            <span key={id} title={label} data-state={now?.state}>
              <Tag tone={now?.state === 'error' ? 'wait' : undefined}>
                {name}
                {now?.state === 'loading' && ' …'}
              </Tag>
            </span>
          ))}
        </div>
      )}
      {x && <p className="z-note">{t('x.used', { used, budget, cost: (used * X_POST_USD).toFixed(2) })}</p>}
      {shown.map(
        ({ id, now }) =>
          now?.state === 'error' && (
            <Notice key={id} tone="wait">
              {now.error === 'budget' ? t('x.budgetHit') : sourceProblem(id, now.why)}
            </Notice>
          ),
      )}
      <HiddenPosts />
      {open === 'rules' && <FeedRulesPanel onClose={close} />}
      {open === 'networks' && <SourcesSheet onClose={close} />}
    </>
  )
}
