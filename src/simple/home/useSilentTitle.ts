import { useSimpleT } from '#simple/texts.ts'

/** Who doesn't answer, where that leaves nothing to show. */
export function useSilentTitle([network = '', ...others]: readonly string[]): string {
  const t = useSimpleT()
  return others.length === 0 ? t('silent.title.one', { network }) : t('silent.title.other')
}
