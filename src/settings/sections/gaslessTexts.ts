import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useGaslessT } = defineDictionary({
  en: {
    'sec.gasless': 'Fees paid by ZELVAR',
    'gasless.checking': 'Checking your account on Monad…',
    'gasless.unknown': 'Monad doesn’t answer',
    'gasless.descUnknown': 'We can’t tell right now whether this account is set up for it.',
    'gasless.active': 'This account is set up',
    'gasless.descActive':
      'On Monad it uses a smart-account contract, so that others can pay its fees. You can make it a plain account again.',
    'gasless.inactive': 'This is a plain account',
    'gasless.descInactive': 'It’s set up the first time ZELVAR pays a fee for you on Monad.',
    'gasless.undo': 'Make it a plain account',
    'gasless.undoNow': 'Undo the setup',
    'gasless.undoing': 'Undoing…',
    'gasless.confirm':
      'This costs a small fee in MON. Your address and your money stay as they are; passkeys set up for this account on Monad stop working. They work again if it becomes a passkey account again, so first revoke any that you have lost.',
    'gasless.sent': 'It’s a plain account again',
  },
  zh: {
    'sec.gasless': 'ZELVAR 代付',
    'gasless.checking': '正在查询 Monad 上的账户…',
    'gasless.unknown': 'Monad 没有响应',
    'gasless.descUnknown': '现在查不到这个账户是否已开通。',
    'gasless.active': '这个账户已开通',
    'gasless.descActive': '它在 Monad 上使用智能账户合约，别人因此可以代付网络费。你可以把它恢复为普通账户。',
    'gasless.inactive': '这是普通账户',
    'gasless.descInactive': 'ZELVAR 第一次在 Monad 上为你代付时会自动开通。',
    'gasless.undo': '恢复为普通账户',
    'gasless.undoNow': '撤销开通',
    'gasless.undoing': '正在撤销…',
    'gasless.confirm':
      '需要少量 MON 作网络费。地址和资金不变；为这个账户在 Monad 上设置的通行密钥会失效。再次成为通行密钥账户后它们会恢复，所以先给丢失的通行密钥取消授权。',
    'gasless.sent': '已恢复为普通账户',
  },
  ja: {
    'sec.gasless': 'ZELVARによる手数料の負担',
    'gasless.checking': 'Monadのアカウントを確認中…',
    'gasless.unknown': 'Monadから応答がありません',
    'gasless.descUnknown': 'このアカウントが設定済みかどうか、今は確認できません。',
    'gasless.active': 'このアカウントは設定済みです',
    'gasless.descActive':
      'Monadでスマートアカウントのコントラクトを使い、手数料を負担してもらえます。通常のアカウントに戻すこともできます。',
    'gasless.inactive': '通常のアカウントです',
    'gasless.descInactive': 'MonadでZELVARが初めて手数料を負担するときに設定されます。',
    'gasless.undo': '通常のアカウントに戻す',
    'gasless.undoNow': '設定を元に戻す',
    'gasless.undoing': '元に戻しています…',
    'gasless.confirm':
      '少額のMONが手数料としてかかります。アドレスと資産はそのままです。Monadでこのアカウントに設定したパスキーは使えなくなります。再びパスキーアカウントにすると復活するので、なくしたパスキーは先に取り消してください。',
    'gasless.sent': '通常のアカウントに戻りました',
  },
  ko: {
    'sec.gasless': 'ZELVAR가 내는 수수료',
    'gasless.checking': 'Monad 계정 확인 중…',
    'gasless.unknown': 'Monad에서 응답이 없어요',
    'gasless.descUnknown': '이 계정이 설정됐는지 지금은 알 수 없어요.',
    'gasless.active': '이 계정은 설정돼 있어요',
    'gasless.descActive':
      'Monad에서 스마트 계정 컨트랙트를 써서 수수료를 대신 내 줄 수 있어요. 일반 계정으로 되돌릴 수 있어요.',
    'gasless.inactive': '일반 계정이에요',
    'gasless.descInactive': 'Monad에서 ZELVAR가 처음 수수료를 부담할 때 설정돼요.',
    'gasless.undo': '일반 계정으로 되돌리기',
    'gasless.undoNow': '설정 되돌리기',
    'gasless.undoing': '되돌리는 중…',
    'gasless.confirm':
      'MON으로 소액의 수수료가 들어요. 주소와 돈은 그대로예요. Monad에서 이 계정에 설정한 패스키는 쓸 수 없게 돼요. 다시 패스키 계정이 되면 되살아나니, 잃어버린 패스키는 먼저 권한을 취소해 주세요.',
    'gasless.sent': '일반 계정으로 돌아왔어요',
  },
})
