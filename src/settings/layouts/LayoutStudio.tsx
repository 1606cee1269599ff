/*
 * Offers the preset layouts as tiles with small drawings, and one more tile for a custom mix,
 * which opens an editor below. The stored setting holds an id and a custom spec, and the spec in
 * force is worked out from it. Tiles and editor both go through `choose`, so `onApply` sees a
 * change made in either.
 */
import '#settings/settings.css'

import { layoutSpecOf, normalizeLayoutSpec, type LayoutChoice } from '#app/settings/core/layoutChoice.ts'
import { LAYOUT_PRESETS, type LayoutSpec } from '#app/settings/core/layouts.ts'
import { useSetting } from '#app/ui/useSetting.ts'

import { LayoutEditor } from './LayoutEditor.tsx'
import { LayoutThumb } from './LayoutThumb.tsx'
import { useLayoutWords } from './layoutWords.ts'
import { useLayoutT } from './texts.ts'

export function LayoutStudio({
  onApply,
}: {
  /** Decides when a choice is saved: a host that the choice replaces closes first. Without it choices are saved at once. */
  onApply?: (choice: LayoutChoice, save: () => void) => void
}) {
  const t = useLayoutT()
  const words = useLayoutWords()
  const [layout, saveLayout] = useSetting('layout')
  // Also the base for edits: a changed field is laid over this spec before it is normalized.
  const spec = layoutSpecOf(layout)
  const choose = (choice: LayoutChoice) => {
    const save = () => void saveLayout(choice)
    if (onApply) onApply(choice, save)
    else save()
  }
  // `shown` is what the tile draws and `custom` is what a press stores. The presets pass on the
  // stored custom spec, so that picking one doesn't lose the mix that was put together before.
  const tile = (
    id: LayoutChoice['id'],
    name: string,
    blurb: string,
    shown: LayoutSpec,
    custom: LayoutSpec,
  ) => (
    <button
      key={id}
      type="button"
      data-layout-pick={id}
      aria-pressed={id === layout.id}
      onClick={() => choose({ id, custom })}
    >
      <LayoutThumb spec={shown} />
      <b>{name}</b>
      <span className="z-note">{blurb}</span>
    </button>
  )
  return (
    <>
      <p className="z-text">{t('layout.intro')}</p>
      <div className="z-layouts" role="group" aria-label={t('layout.all')}>
        {LAYOUT_PRESETS.map((preset) =>
          tile(
            preset.id,
            words(`name.${preset.id}`),
            words(`blurb.${preset.id}`),
            preset.spec,
            layout.custom,
          ),
        )}
        {/* It begins with what is on the screen, whatever was put together before. */}
        {tile('custom', t('layout.custom'), t('layout.customBlurb'), spec, spec)}
      </div>
      {layout.id === 'custom' && (
        <LayoutEditor
          spec={spec}
          onChange={(change) =>
            choose({ id: 'custom', custom: normalizeLayoutSpec({ ...spec, ...change }, spec) })
          }
        />
      )}
    </>
  )
}
