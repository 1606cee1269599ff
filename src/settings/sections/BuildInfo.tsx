import { extensionVersion } from '#app/session/platform/extensionRuntime.ts'
import { copyText } from '#app/ui/copyText.ts'
import { buildInfo } from '#config/buildInfo.ts'
import { useSettingsT } from '#settings/texts.ts'

const { version, hash, commit, time } = buildInfo
const short = `${version} · build ${hash}`

export function BuildInfo() {
  const t = useSettingsT()
  const extension = extensionVersion()
  return (
    <div className="z-note">
      <p>
        {t('build.label')}{' '}
        <button
          className="z-link"
          type="button"
          title={t('build.copyTitle')}
          onClick={() => void copyText(`${short} (${commit})`, t('build.copied'))}
        >
          {short}
        </button>
      </p>
      {extension && (
        <p>
          {t('build.extension')} {extension}
        </p>
      )}
      <p>
        <a className="z-link" href="/licences.txt" target="_blank" rel="noreferrer">
          {t('build.licences')}
        </a>
      </p>
      {time && (
        <p className="z-mono">
          {commit} · {time.slice(0, 16).replace('T', ' ')} UTC
        </p>
      )}
    </div>
  )
}
