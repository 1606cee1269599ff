import { useBiometricWords } from '#app/session/platform/biometricWords.ts'
import { Icon } from '#app/ui/Icon.tsx'
import { passkeySupported } from '#keyring/client/passkeys/passkeySupported.ts'
import type { Safety } from '#security/useSafety.ts'

import { useYouT } from './texts.ts'

/** How well the wallet would survive this device: what there is to have, and a ring that closes with it. */
export function SafetyCard({ passkey = false, backup }: Safety) {
  const t = useYouT()
  const { Name } = useBiometricWords()
  const checks = [
    ...(passkeySupported() ? [{ name: Name, done: passkey }] : []),
    { name: t('you.backupFile'), done: backup },
  ]
  const done = checks.filter((check) => check.done).length
  const left = checks.length - done
  return (
    <section className="z-pane z-pane--pad simple-safety">
      <Ring share={done / checks.length} label={`${done}/${checks.length}`} />
      <div>
        <h2 className="z-name">
          {t(left === 0 ? 'you.secured.all' : left === 1 ? 'you.secured.some' : 'you.secured.none')}
        </h2>
        <ul className="z-note">
          {checks.map((check) => (
            <li key={check.name} className={check.done ? 'is-done' : undefined}>
              <Icon name={check.done ? 'check' : 'clock'} small /> {check.name}
            </li>
          ))}
        </ul>
      </div>
    </section>
  )
}

const RADIUS = 25
const LENGTH = 2 * Math.PI * RADIUS

function Ring({ share, label }: { share: number; label: string }) {
  return (
    <svg className="simple-ring" viewBox="0 0 56 56" role="img" aria-label={label}>
      <circle cx="28" cy="28" r={RADIUS} />
      {share > 0 && <circle cx="28" cy="28" r={RADIUS} strokeDasharray={`${share * LENGTH} ${LENGTH}`} />}
      <text x="28" y="33">
        {label}
      </text>
    </svg>
  )
}
