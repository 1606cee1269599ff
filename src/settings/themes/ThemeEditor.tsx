import { useState } from 'react'

import type { CustomTheme } from '#app/settings/core/customTheme.ts'
import { paletteFromColours } from '#app/settings/core/paletteFromColours.ts'
import { BUDDY_SKIN_IDS, SKIN_FX, SKIN_SURFACES, skinBuddyPath } from '#app/settings/core/skins.ts'
import { Choices } from '#app/ui/Choices.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { StudioField } from '#settings/StudioField.tsx'

import { ColourPicker } from './ColourPicker.tsx'
import { OwnPicture } from './OwnPicture.tsx'
import { editTheme } from './skinEdits.ts'
import { useThemeT } from './texts.ts'
import { ThemeCode } from './ThemeCode.tsx'

const ACCENT_SWATCHES = [
  '#ffffff',
  '#836ef9',
  '#ff3d9a',
  '#ff7a1a',
  '#ffc21f',
  '#2fe08f',
  '#19c8ff',
  '#3d6bff',
  '#e5484d',
] as const

export function ThemeEditor({ theme }: { theme: CustomTheme }) {
  const t = useThemeT()
  const readable = paletteFromColours(theme.accent, theme.bg)
  return (
    <Pane>
      <NameField name={theme.name} />
      <OwnPicture theme={theme} />
      <StudioField label={t('theme.accent')}>
        <div className="z-swatches">
          {ACCENT_SWATCHES.map((color) => (
            <button
              key={color}
              type="button"
              style={{ background: color }}
              aria-label={t('theme.accentSwatch', { color })}
              aria-pressed={color === theme.accent}
              onClick={() => editTheme({ accent: color })}
            />
          ))}
          <ColourPicker
            label={t('theme.pickAccent')}
            colour={theme.accent}
            onPick={(accent) => editTheme({ accent })}
          />
        </div>
      </StudioField>
      <StudioField label={t('theme.ground')}>
        <div className="z-swatches">
          <ColourPicker label={t('theme.pickGround')} colour={theme.bg} onPick={(bg) => editTheme({ bg })} />
        </div>
        {(readable.accent !== theme.accent || readable.bg !== theme.bg) && (
          <p className="z-note">{t('theme.adjusted')}</p>
        )}
      </StudioField>
      <StudioField label={t('theme.effect')}>
        <Choices
          label={t('theme.effect')}
          choices={SKIN_FX.map((id) => ({ id, text: t(`theme.fx.${id}`) }))}
          chosen={theme.fx}
          onChoose={(fx) => editTheme({ fx })}
        />
      </StudioField>
      <StudioField label={t('theme.style')}>
        <Choices
          label={t('theme.style')}
          choices={SKIN_SURFACES.map((id) => ({ id, text: t(`theme.surface.${id}`) }))}
          chosen={theme.surface}
          onChoose={(surface) => editTheme({ surface })}
        />
      </StudioField>
      <StudioField label={t('theme.buddy')}>
        <div className="z-chips z-buddies">
          <button
            className="z-chip"
            type="button"
            aria-pressed={theme.buddy === 'none'}
            onClick={() => editTheme({ buddy: 'none' })}
          >
            {t('theme.none')}
          </button>
          {BUDDY_SKIN_IDS.map((id) => (
            <button
              key={id}
              className="z-chip"
              type="button"
              aria-label={id}
              aria-pressed={theme.buddy === id}
              onClick={() => editTheme({ buddy: id })}
            >
              <img src={skinBuddyPath(id)} alt="" loading="lazy" />
            </button>
          ))}
        </div>
      </StudioField>
      <StudioField label={t('theme.share')}>
        <ThemeCode theme={theme} />
      </StudioField>
    </Pane>
  )
}

/** Shows what is typed, spaces at the end and all; the theme keeps its name while the field is blank. */
function NameField({ name }: { name: string }) {
  const t = useThemeT()
  const [typed, setTyped] = useState(name)
  const isOurs = typed.trim() === '' || typed.trim() === name
  return (
    <TextField
      label={t('theme.name')}
      maxLength={24}
      value={isOurs ? typed : name}
      onChange={(text) => {
        setTyped(text)
        if (text.trim() !== '') editTheme({ name: text })
      }}
    />
  )
}
