import '#settings/settings.css'

import { useEffect } from 'react'

import type { SkinChoice } from '#app/settings/core/skinChoice.ts'
import { SKINS } from '#app/settings/core/skins.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Rows } from '#app/ui/Rows.tsx'
import { loadSkinImage, useSkinImageStore } from '#app/ui/scene/skinImage.ts'
import { ToggleRow } from '#app/ui/ToggleRow.tsx'

import { chooseSkin } from './skinEdits.ts'
import { SkinPicture } from './SkinPicture.tsx'
import { useTagline } from './taglines.ts'
import { useThemeT } from './texts.ts'
import { ThemeEditor } from './ThemeEditor.tsx'

export function ThemeStudio() {
  const t = useThemeT()
  const tagline = useTagline()
  const skin = useSettingsStore((settings) => settings.skin)
  const showOwn = useSkinImageStore((image) => image.set)
  useEffect(() => void loadSkinImage().then((url) => showOwn(url ?? null)), [showOwn])
  const tiles: { id: SkinChoice['id']; name: string }[] = [
    ...SKINS,
    { id: 'mode', name: t('theme.classic') },
    { id: 'custom', name: t('theme.makeOwn') },
  ]
  return (
    <>
      <div className="z-group">
        <div className="z-skins" role="group" aria-label={t('theme.all')}>
          {tiles.map(({ id, name }) => (
            <button key={id} type="button" aria-pressed={id === skin.id} onClick={() => chooseSkin({ id })}>
              <SkinPicture id={id} />
              {name}
            </button>
          ))}
        </div>
        {skin.id !== 'custom' && (
          <p className="z-text">{skin.id === 'mode' ? t('theme.modeNote') : tagline(skin.id)}</p>
        )}
      </div>
      {skin.id === 'custom' && <ThemeEditor theme={skin.custom} />}
      <Rows>
        <ToggleRow
          label={t('theme.fxToggle')}
          note={t('theme.fxToggleNote')}
          on={skin.fxOn}
          onChange={(fxOn) => chooseSkin({ fxOn })}
        />
        <ToggleRow
          label={t('theme.buddy')}
          note={t('theme.buddyToggleNote')}
          on={skin.buddyOn}
          onChange={(buddyOn) => chooseSkin({ buddyOn })}
        />
      </Rows>
      <p className="z-note">{t('theme.disclaimer')}</p>
    </>
  )
}
