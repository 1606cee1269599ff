/*
 * Shows an entry for reading and copying, one row for each part that isn't empty. Secrets go to
 * HoldToShow and other short values to CopyRow, while notes, tags and websites are laid out by
 * Detail. LiveCode works out the current one-time code from the stored setup, and Address decides
 * whether a website becomes a link, an app's name or plain text.
 */
import { type ReactNode, useMemo } from 'react'

import { CopyRow } from '#app/ui/CopyRow.tsx'
import { HoldToShow } from '#app/ui/HoldToShow.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { OneTimeCode } from '#app/ui/OneTimeCode.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { attempt } from '#lib/attempt.ts'
import type { Entry } from '#passwords/core/records/entry.ts'
import { appLinkPackage } from '#passwords/core/tools/appLink.ts'
import { otpCode, parseOtpSetup } from '#passwords/core/tools/otp.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { useCopy } from '#passwords/screens/parts/useCopy.ts'
import { useNow } from '#passwords/screens/parts/useNow.ts'

import { secretLabel } from './entryForm.ts'
import { useItemsT } from './texts.ts'

export function EntryRows({ entry }: { entry: Entry }) {
  const t = useItemsT()
  const copy = useCopy()
  const { type, username, password, totp, urls, fields, notes, tags } = entry
  return (
    <Rows>
      {username && (
        <CopyRow
          label={t(type === 'card' ? 'cardName' : 'username')}
          copyLabel={t('copy.username')}
          value={username}
          copy={copy.secret}
        />
      )}
      {password && (
        <HoldToShow
          label={t(secretLabel(type))}
          copyLabel={t('copy.password')}
          value={password}
          copy={copy.secret}
        />
      )}
      {totp && <LiveCode totp={totp} />}
      {urls.length > 0 && (
        <Detail label={t(urls.length === 1 ? 'website' : 'websites')}>
          {urls.map((url, at) => (
            <Address key={at} url={url} />
          ))}
        </Detail>
      )}
      {fields.map(({ name, value, secret }, at) => {
        // A field without a name still gets a row, under a general label and copy text.
        const row = {
          label: name || t('field'),
          copyLabel: name ? t('copy.named', { name }) : t('copy.field'),
          value,
        }
        // The field's own secret mark decides both how it is shown and which way of copying it
        // uses.
        return secret ? (
          <HoldToShow key={at} {...row} copy={copy.secret} />
        ) : (
          <CopyRow key={at} {...row} copy={copy.plain} />
        )
      })}
      {notes && <Detail label={t('notes')}>{notes}</Detail>}
      {tags.length > 0 && (
        <Detail label={t('tags')}>
          <div className="kovra-keys">
            {tags.map((tag, at) => (
              <Tag key={at}>{tag}</Tag>
            ))}
          </div>
        </Detail>
      )}
    </Rows>
  )
}

/**
 * The translate attribute keeps a browser's page translation from altering stored values.
 */
function Detail({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="z-copy">
      <p className="z-note">{label}</p>
      <div className="z-copy__value" translate="no">
        {children}
      </div>
    </div>
  )
}

function LiveCode({ totp }: { totp: string }) {
  const t = useItemsT()
  const copy = useCopy()
  const now = useNow(1000)
  // The setup is parsed again only when totp changes, not each time the clock moves on. Text that
  // can't be parsed gives undefined and ends in an error row, so the rest of the entry still
  // shows.
  const setup = useMemo(() => attempt(() => parseOtpSetup(totp)), [totp])
  if (!setup)
    return (
      <Detail label={t('kind.totp')}>
        <ErrorLine error={t('code.invalid')} />
      </Detail>
    )
  // Worked out from the current time on each render, so the code and its remaining seconds belong
  // to the same moment.
  const { code, remaining } = otpCode(setup, now)
  return <OneTimeCode code={code} secondsLeft={remaining} periodSeconds={setup.period} copy={copy.secret} />
}

function Address({ url }: { url: string }) {
  const { platform } = useKovra()
  const t = useItemsT()
  // App links are tried first, since they name a package and not a page to open. Those in the
  // androidapp: form also carry the unverified tag.
  const app = appLinkPackage(url)
  if (app)
    return (
      <div>
        {t('androidApp')} <span className="z-mono">{app}</span>{' '}
        {/^androidapp:/i.test(url) && (
          <span title={t('unverified.why')}>
            <Tag tone="wait">{t('unverified')}</Tag>
          </span>
        )}
      </div>
    )
  // Text without a scheme, such as example.com, makes URL throw, which attempt turns into
  // undefined.
  const link = attempt(() => new URL(url))
  // Only https addresses become links. Anything else, unparsable text included, is shown as it was
  // stored and can't be pressed.
  if (link?.protocol !== 'https:') return <div>{url}</div>
  return (
    <button className="z-link kovra-site" type="button" onClick={() => platform.openUrl(link.href)}>
      <Icon name="link" small />
      {url}
    </button>
  )
}
