import { PressButton, type PressProps } from './PressButton.tsx'

const looks = {
  primary: 'btn-primary z-btn--primary',
  ghost: 'btn-ghost',
  plain: 'btn-plain z-btn--plain',
  bad: 'btn-bad z-btn--bad',
}

/**
 * The full-width button at the foot of a screen, named after what happens. One `primary` a screen;
 * `ghost` is any other way on, `plain` the quiet way back, `bad` what can't be undone.
 */
export function BigButton({
  variant = 'primary',
  className = '',
  ...press
}: PressProps & { variant?: keyof typeof looks }) {
  return <PressButton {...press} className={`${looks[variant]} ${className}`} />
}
