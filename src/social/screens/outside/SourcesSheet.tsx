/*
 * Lists the networks that can be linked, each as a row that unfolds. A linked one unfolds into its
 * switches, another into the form that links it. The sheet loads the sources store when it opens,
 * and its parts then read and change that store directly instead of passing values up. Only the
 * unfolded row and the typed budget are local state.
 */
import { useEffect, useState } from 'react'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Face } from '#app/ui/Face.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { NumberField } from '#app/ui/NumberField.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { ToggleRow } from '#app/ui/ToggleRow.tsx'
import { UnfoldRow } from '#app/ui/trade/UnfoldRow.tsx'
import { hostHas } from '#config/deployment/backend.ts'
import { canPostTo, type SourceAdapter } from '#social/sources/SourceAdapter.ts'
import { SOURCE_ADAPTERS } from '#social/sources/sourceAdapters.ts'
import { sourceEnv } from '#social/sources/sourceEnv.ts'
import type { SourceId } from '#social/sources/SourcePost.ts'
import { useSourcesStore } from '#social/sources/store/useSourcesStore.ts'

import { SourceLinkForm } from './SourceLinkForm.tsx'
import { useOutsideT } from './texts.ts'

/**
 * Worked out once, when the module loads: networks whose path the host doesn't offer. With neither
 * path it holds both ids, with both paths it is empty.
 */
const UNREACHED: readonly SourceId[] = [
  ...(hostHas('/social-fc') ? [] : ['farcaster' as const]),
  ...(hostHas('/social-x') ? [] : ['x' as const]),
]

export function SourcesSheet({ onClose }: { onClose: () => void }) {
  const t = useOutsideT()
  const { accounts, kept, load } = useSourcesStore()
  // Holds a single id, so unfolding one row folds the one before.
  const [open, setOpen] = useState<SourceId>()
  // The braceless `void` matters: an effect may return only a cleanup function or nothing, and
  // load gives a promise.
  useEffect(() => void load(), [load])
  return (
    <BottomSheet title={t('src.title')} onClose={onClose}>
      <p className="z-note">{joinSentences(t('src.intro'), t(kept ? 'src.kept' : 'src.notKept'))}</p>
      <Rows>
        {SOURCE_ADAPTERS.map((adapter) => {
          const { id, name } = adapter
          const account = accounts.find(({ source }) => source === id)
          // An account that is already linked stays listed even where its network can't be
          // reached, as its row is where it can be unlinked.
          if (!account && UNREACHED.includes(id)) return null
          // Decided for each adapter at every drawing. It picks the note of an unlinked row and
          // tells a linked one whether to explain why posting isn't possible.
          const canPost = canPostTo(adapter, sourceEnv())
          return (
            <UnfoldRow
              key={id}
              mark={<Face name={name} seed={id} />}
              name={name}
              note={
                account
                  ? t('src.linked', { label: account.label })
                  : t(canPost ? 'src.readPost' : 'src.readOnly')
              }
              open={open === id}
              onToggle={(opens) => setOpen(opens ? id : undefined)}
            >
              {account ? (
                <Linked adapter={adapter} canPost={canPost} />
              ) : (
                <SourceLinkForm adapter={adapter} onDone={() => setOpen(undefined)} />
              )}
            </UnfoldRow>
          )
        })}
      </Rows>
    </BottomSheet>
  )
}

/**
 * The inside of a linked row. The notice needs both conditions: a network with maxChars of 0 gets
 * none, however canPost turns out.
 */
function Linked({
  adapter: { id, name, maxChars, metered },
  canPost,
}: {
  adapter: SourceAdapter
  canPost: boolean
}) {
  const t = useOutsideT()
  // The store keeps the networks that are off, while the switch asks for those that are on, hence
  // the negation below.
  const { off, setOn, unlink } = useSourcesStore()
  return (
    <>
      {maxChars > 0 && !canPost && <Notice icon="info">{t('src.nostrSigner')}</Notice>}
      <ToggleRow
        label={t('src.show', { name })}
        on={!off.includes(id)}
        onChange={(on) => setOn(id, on)}
        bare
      />
      {metered && <Budget />}
      <Button intent="ghost" onClick={() => void unlink(id)}>
        {t('src.unlink', { name })}
      </Button>
    </>
  )
}

function Budget() {
  const t = useOutsideT()
  const { budget, setBudget } = useSourcesStore()
  // The text is kept apart from the number, so that a half-typed value isn't rewritten under the
  // cursor. The store's budget only fills it at first; later changes there don't reach the field.
  const [typed, setTyped] = useState(String(budget))
  return (
    <NumberField
      label={t('x.budget')}
      note={t('x.note')}
      value={typed}
      onChange={(plain) => {
        setTyped(plain)
        // Takes effect with each change, without a button to confirm: typing 25 sets first 2, then
        // 25.
        setBudget(Number(plain))
      }}
    />
  )
}
