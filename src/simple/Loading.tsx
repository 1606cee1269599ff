import { useSimpleT } from './texts.ts'

export function Loading() {
  const t = useSimpleT()
  return <p className="z-note">{t('loading')}</p>
}
