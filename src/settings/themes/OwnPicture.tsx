import { useRef } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { CustomTheme } from '#app/settings/core/customTheme.ts'
import { Button } from '#app/ui/Button.tsx'
import { prepareSkinImage } from '#app/ui/scene/prepareSkinImage.ts'
import { clearSkinImage, saveSkinImage, useSkinImageStore } from '#app/ui/scene/skinImage.ts'
import { Slider } from '#app/ui/Slider.tsx'
import { toast } from '#app/ui/toast.ts'
import { useRun } from '#app/ui/useRun.ts'
import { StudioField } from '#settings/StudioField.tsx'

import { editTheme } from './skinEdits.ts'
import { useThemeT } from './texts.ts'

const PICTURES = 'image/png,image/jpeg,image/webp,image/gif,image/avif,image/heic'

export function OwnPicture({ theme: { dim, blur } }: { theme: CustomTheme }) {
  const t = useThemeT()
  const { url, set } = useSkinImageStore()
  const chooser = useRef<HTMLInputElement>(null)
  const { busy, run } = useRun({
    onError: (error) => toast(humanizeError(error, t('theme.toast.imageFailed')), 'alert'),
  })
  const use = async (file: File) => {
    const { dataUrl, colors } = await prepareSkinImage(file)
    await saveSkinImage(dataUrl)
    set(dataUrl)
    editTheme(colors)
    toast(t('theme.toast.bgSet'), 'positive')
  }
  const remove = async () => {
    await clearSkinImage()
    set(null)
  }
  return (
    <StudioField label={t('theme.background')}>
      <div className="z-chips">
        <Button intent="ghost" busy={busy} onClick={() => chooser.current?.click()}>
          {t(busy ? 'theme.working' : url ? 'theme.changePicture' : 'theme.choosePicture')}
        </Button>
        {url && (
          <Button intent="plain" onClick={() => void run(remove)}>
            {t('theme.remove')}
          </Button>
        )}
      </div>
      <input
        ref={chooser}
        type="file"
        accept={PICTURES}
        aria-label={t('theme.choosePicture')}
        hidden
        onChange={(event) => {
          const { target } = event
          const file = target.files?.[0]
          // The same file can be chosen again.
          if (file) void run(() => use(file)).finally(() => (target.value = ''))
        }}
      />
      <p className="z-note">{t('theme.pictureNote')}</p>
      {url && (
        <div className="z-pair">
          <Slider
            label={t('theme.darken', { pct: dim })}
            value={dim}
            most={90}
            onChange={(value) => editTheme({ dim: value })}
          />
          <Slider
            label={t('theme.blur', { px: blur })}
            value={blur}
            most={24}
            onChange={(value) => editTheme({ blur: value })}
          />
        </div>
      )}
    </StudioField>
  )
}
