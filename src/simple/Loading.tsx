import { useSimpleT } from './texts.ts'

/** Stands in for a tab or a sheet whose code is on its way. */
export function Loading() {
  const t = useSimpleT()
  return <p className="z-note">{t('loading')}</p>
}
