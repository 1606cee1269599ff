import { layoutSpecOf } from '#app/settings/core/layoutChoice.ts'
import { skinById } from '#app/settings/core/skins.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useLayoutWords } from '#settings/layouts/layoutWords.ts'
import type { SectionProps } from '#settings/SectionProps.ts'
import { useSettingsT } from '#settings/texts.ts'
import { SkinMark } from '#settings/themes/SkinMark.tsx'
import { useSetting } from '#app/ui/useSetting.ts'

import { SettingSwitch } from './SettingSwitch.tsx'

export function LookSection({ open, onShell = now }: SectionProps) {
  const t = useSettingsT()
  const words = useLayoutWords()
  const [skin] = useSetting('skin')
  const [layout] = useSetting('layout')
  const [, saveMode] = useSetting('uiMode')
  const other = layoutSpecOf(layout).shell === 'simple' ? 'power' : 'simple'
  const skinName = skin.id === 'custom' ? skin.custom.name : (skinById(skin.id)?.name ?? t('themes.classic'))
  const layoutName = layout.id === 'custom' ? t('layout.custom') : words(`name.${layout.id}`)
  return (
    <Section title={t('sec.display')}>
      <Rows>
        <Row
          id="settings-themes"
          mark={<SkinMark id={skin.id} />}
          name={t('themes.label')}
          chosen={skinName}
          onClick={() => open('themes')}
        />
        <Row
          id="settings-layouts"
          bare
          icon="nfts"
          name={t('title.layout')}
          chosen={layoutName}
          onClick={() => open('layouts')}
        />
        <Row
          bare
          icon="flip"
          name={t(`shell.${other}`)}
          go
          onClick={() => onShell(() => void saveMode(other))}
        />
        <SettingSwitch
          field="hideZeroBalances"
          icon="eyeOff"
          label={t('hideZero.label')}
          note={t('hideZero.note')}
        />
        <SettingSwitch field="hideSpam" icon="mask" label={t('hideSpam.label')} note={t('hideSpam.note')} />
      </Rows>
    </Section>
  )
}

const now = (act: () => void) => act()
