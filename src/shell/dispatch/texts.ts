import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: dispatchT } = defineDictionary({
  en: {
    'agent.retired': 'That isn’t something this wallet can do, so nothing was opened.',
    'agent.overLimit': 'That proposal is over the limit you set for the agent.',
    'auto.autopilot': 'Autopilot',
    'auto.autotrade': 'Auto-trade',
    'auto.checkingPolicy': 'Autopilot is checking its policy…',
    'auto.checkingLimits': 'Auto-trade is checking your limits…',
    'auto.step': '{who}: {step}',
    'auto.ran': '{who} ran it: {summary}',
    'auto.stopped':
      '{who} stopped partway, and something may have been sent. Check your activity before you try again. {reason}',
    'auto.unconfirmed':
      '{who} sent {hash}…, which isn’t confirmed yet. Check your activity before you try again.',
    'auto.policyRefused': '{who} didn’t run it, as the policy says no. {reason}',
    'auto.limitsStopped': '{who} didn’t run it, as your limits say no. {reason}',
    'auto.couldNotBuild': '{who} couldn’t prepare it, and nothing was sent. {reason}',
  },
  zh: {
    'agent.retired': '这个钱包不提供这项功能，所以没有打开任何页面。',
    'agent.overLimit': '这项提议超过了你为 AI 助手设定的限额。',
    'auto.autopilot': '自动执行',
    'auto.autotrade': '自动交易',
    'auto.checkingPolicy': '自动执行正在核对规则…',
    'auto.checkingLimits': '自动交易正在核对你的限额…',
    'auto.step': '{who}：{step}',
    'auto.ran': '{who}已完成：{summary}',
    'auto.stopped': '{who}中途停止，可能已有交易发出。重试前先查看记录。{reason}',
    'auto.unconfirmed': '{who}已发出 {hash}…，尚未确认。重试前先查看记录。',
    'auto.policyRefused': '规则不允许，{who}没有进行。{reason}',
    'auto.limitsStopped': '限额不允许，{who}没有进行。{reason}',
    'auto.couldNotBuild': '{who}没能准备好这笔交易，什么都没有发出。{reason}',
  },
  ja: {
    'agent.retired': 'このウォレットにはない機能のため、何も開きませんでした。',
    'agent.overLimit': 'この提案はAIエージェントの上限を超えています。',
    'auto.autopilot': '自動実行',
    'auto.autotrade': '自動取引',
    'auto.checkingPolicy': '自動実行のルールを確認中…',
    'auto.checkingLimits': '自動取引の上限を確認中…',
    'auto.step': '{who}：{step}',
    'auto.ran': '{who}が完了しました：{summary}',
    'auto.stopped':
      '{who}が途中で止まりました。一部は送信された可能性があります。やり直す前に履歴を確認してください。{reason}',
    'auto.unconfirmed':
      '{who}で{hash}…を送信しましたが、まだ確定していません。やり直す前に履歴を確認してください。',
    'auto.policyRefused': 'ルールに合わないため、{who}は行いませんでした。{reason}',
    'auto.limitsStopped': '上限に合わないため、{who}は行いませんでした。{reason}',
    'auto.couldNotBuild': '{who}の準備ができず、何も送信していません。{reason}',
  },
  ko: {
    'agent.retired': '이 지갑에 없는 기능이라 아무것도 열지 않았어요.',
    'agent.overLimit': '이 제안은 AI 에이전트 한도를 넘어요.',
    'auto.autopilot': '자동 실행',
    'auto.autotrade': '자동 거래',
    'auto.checkingPolicy': '자동 실행 규칙 확인 중…',
    'auto.checkingLimits': '자동 거래 한도 확인 중…',
    'auto.step': '{who}: {step}',
    'auto.ran': '{who} 완료: {summary}',
    'auto.stopped':
      '{who} 도중에 멈췄고, 일부는 전송됐을 수 있어요. 다시 시도하기 전에 내역을 확인해 주세요. {reason}',
    'auto.unconfirmed':
      '{who}에서 보낸 {hash}… 거래가 아직 확정되지 않았어요. 다시 시도하기 전에 내역을 확인해 주세요.',
    'auto.policyRefused': '규칙에 맞지 않아 {who}에서 실행하지 않았어요. {reason}',
    'auto.limitsStopped': '한도에 맞지 않아 {who}에서 실행하지 않았어요. {reason}',
    'auto.couldNotBuild': '{who}에서 준비하지 못했고, 아무것도 보내지 않았어요. {reason}',
  },
})
