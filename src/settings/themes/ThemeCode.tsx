import { useState } from 'react'

import type { CustomTheme } from '#app/settings/core/customTheme.ts'
import { decodeThemeCode, encodeThemeCode } from '#app/settings/core/themeCode.ts'
import { Button } from '#app/ui/Button.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'

import { editTheme } from './skinEdits.ts'
import { useThemeT } from './texts.ts'

export function ThemeCode({ theme }: { theme: CustomTheme }) {
  const t = useThemeT()
  const [code, setCode] = useState('')
  const apply = () => {
    const shared = decodeThemeCode(code)
    if (!shared) return toast(t('theme.toast.badCode'), 'alert')
    editTheme(shared)
    setCode('')
    toast(t('theme.toast.applied', { name: shared.name }), 'positive')
  }
  return (
    <>
      <div className="z-chips">
        <Button
          intent="ghost"
          icon="copy"
          onClick={() => void copyText(encodeThemeCode(theme), t('theme.codeCopied'))}
        >
          {t('theme.copyCode')}
        </Button>
      </div>
      <TextField
        code
        hideLabel
        label={t('theme.pasteCode')}
        placeholder={t('theme.pasteCode')}
        value={code}
        onChange={setCode}
        after={
          <button className="z-chip z-chip--in" type="button" disabled={code.trim() === ''} onClick={apply}>
            {t('theme.apply')}
          </button>
        }
      />
      <p className="z-note">{t('theme.codeNote')}</p>
    </>
  )
}
