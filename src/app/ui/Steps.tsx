import { useUiT } from './texts.ts'

/** One line of light that says where you are: steps done and the present one are lit. */
export function Steps({ at, of }: { at: number; of: number }) {
  const t = useUiT()
  return (
    <div className="z-steps" role="img" aria-label={t('ui.step', { at, of })}>
      {Array.from({ length: of }, (_, step) => (
        <i key={step} className={step < at ? 'is-lit' : undefined} />
      ))}
    </div>
  )
}
