import { useCommonT } from '#app/i18n/common.ts'
import { isLocaleOffered, LOCALES, useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { Rows } from '#app/ui/Rows.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'

export function LanguageSection() {
  const common = useCommonT()
  const { locale, setLocale } = useLocaleStore()
  return (
    <section>
      <Rows>
        <SelectRow
          bare
          icon="globe"
          label={common('sec.language')}
          {...(!isLocaleOffered(locale) && { note: common('lang.partial') })}
          options={LOCALES.map(({ code, label }) => ({ id: code, text: label }))}
          chosen={locale}
          onChoose={(code) => void setLocale(code)}
        />
      </Rows>
    </section>
  )
}
