import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { formatCapUsd } from '#guard/core/formatCapUsd.ts'
import { setConnectChoice, useResolutionsStore } from '#guard/permissions/resolutions.ts'
import { type ConnectChoice, defaultGrantChoice } from '#guard/permissions/sitePermissions.ts'
import { walletChainIdOf } from '#guard/pipeline/siteCheck.ts'
import type { DappRequest } from '#guard/pipeline/useSiteQueue.ts'
import { usePolicyT } from '#guard/policy/texts.ts'
import { FAMILIES } from '#guard/requests/siteRequest.ts'

import { LevelPicker } from './LevelPicker.tsx'
import { useDappT } from './texts.ts'
import { usePermissions } from './usePermissions.ts'

/** A site that has a grant keeps it. */
export function ConnectGuard({ entry: { id, call, request } }: { entry: DappRequest }) {
  const t = useDappT()
  const policyT = usePolicyT()
  const grant = usePermissions().grants[call.grantKey ?? '']
  const choice = useResolutionsStore((state) => state.connectChoices[id]) ?? defaultGrantChoice()
  if (grant) {
    const level = policyT(`policy.level.${grant.level}`)
    const text =
      grant.level === 'trade'
        ? t('guard.alreadyCap', { level, cap: formatCapUsd(grant.dailyCapUsd) })
        : t('guard.already', { level })
    return <Notice icon="info">{renderRichText(text, { b: (words) => <b>{words}</b> })}</Notice>
  }

  const change = (fields: Partial<ConnectChoice>) => {
    const byLevel = fields.level && fields.level !== 'trade' && { allowApprovals: fields.level === 'full' }
    setConnectChoice(id, { ...choice, ...fields, ...byLevel })
  }
  const chainId = walletChainIdOf(request)
  return (
    <section className="z-group">
      <h2 className="z-head">{t('guard.mayDo')}</h2>
      <LevelPicker label={t('guard.mayDo')} value={choice} onChange={change} />
      {choice.level !== 'view' && (
        <Check
          checked={choice.allowApprovals}
          onChange={(allowApprovals) => change({ allowApprovals })}
          disabled={choice.level === 'full'}
        >
          {t('shared.allowApprovals')}
        </Check>
      )}
      {chainId && (
        <Check
          checked={choice.onlyChain !== undefined}
          onChange={(only) => change({ onlyChain: only ? chainId : undefined })}
        >
          {t('guard.onlyOn', { chain: request.chain?.name ?? FAMILIES[request.family].name })}
        </Check>
      )}
      <p className="z-note">{t('guard.expires')}</p>
    </section>
  )
}
