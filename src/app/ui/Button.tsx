import { PressButton, type PressProps } from './PressButton.tsx'

const looks = {
  primary: 'btn-primary z-btn--primary',
  ghost: 'btn-ghost',
  plain: 'btn-plain z-btn--plain',
  bad: 'btn-bad z-btn--bad',
}

/** The small button, as wide as its words: for panes, rows and bars. The foot of a screen has `BigButton`. */
export function Button({
  intent = 'primary',
  className = '',
  ...press
}: PressProps & { intent?: keyof typeof looks }) {
  return <PressButton {...press} className={`z-btn--small ${looks[intent]} ${className}`} />
}
