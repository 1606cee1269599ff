import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/** What the accounts' pipeline says, on whichever screen it runs. */
export const { t: pqAccountT } = defineDictionary({
  en: {
    signing: 'Signing with the post-quantum key. This can take a few seconds…',
    checking: 'Checking it will succeed…',
    notLive: 'Post-quantum accounts are not live on {network} yet.',
    cantCheckFirst:
      'The {network} connection in use cannot check a first send from this account before it is signed, so nothing was signed. Try again in a moment.',
    wouldFail: 'This would fail on chain, so it was not signed. Check the amount and the token.',
    feeRose: 'Gas rose after the quote, so nothing was signed. Get a new quote.',
    dearerThanShown:
      'The network fee has risen above what you were shown, so nothing was signed. Look at the new fee first.',
    needsMoreThanQuoted: 'This swap now needs more gas than quoted, so nothing was signed. Get a new quote.',
    feeTooHigh:
      '{network} gas is above what this account will pay right now, so nothing was signed. Try again later.',
    tooMuchGas: 'This needs more gas than this account allows, so nothing was signed.',
    leaveRoom:
      'Leave room for gas: this needs about {amount} {symbol} available on top of the amount. Unused gas stays with the account.',
    payerShort:
      'Your main account fronts the gas and gets most of it back. It needs about {amount} {symbol} on {network}.',
    payerDelegated:
      'Your main Ethereum address has a smart-account delegation on it, so it cannot front gas for the vault. Nothing was signed.',
    notRechecked:
      'It could not be confirmed this would still succeed, so it was not sent. Nothing moved: try again.',
    notAccepted: 'The network would not take this operation, so it was not sent. Nothing moved: try again.',
    notRun: 'The transaction landed without running the operation. Check your balance before sending again.',
    reverted: 'The operation reverted, so it moved nothing, but gas was paid.',
    unconfirmed: 'Not confirmed yet. It may still land. Check your balance before sending again.',
    resultUnread:
      'The operation landed, but its result could not be confirmed. Check your balance before sending again.',
    expired: 'The network didn’t take it in time. Your money is where it was.',
    displaced:
      'An earlier operation from this account went through in its place. Check your balance before sending again.',
    earlierWaits:
      'Your last send from this vault is still waiting to be confirmed on {network}. Give it a few minutes before sending again.',
    earlierLanded: 'Your last operation already went through. Check your balance before sending again.',
    earlierReverted:
      'Your last operation landed but reverted, so it moved nothing. Gas was paid. Check your balance before trying again.',
    earlierUnknown:
      'An operation from this account landed, and it could not be confirmed which one (this phrase may be in use on another device too). Check your balance before sending again.',
    nothing: 'Nothing to send',
    keySpent: 'This key has reached its signature limit. Replace it first.',
    notUsedYet: 'The account has not been used yet, so its key has nothing to rotate from.',
    depositSmall: 'The gas deposit is too small to be worth moving: it will be used by your next sends.',
    notContract: 'That address is not a contract on {network}.',
    notNft: 'That contract is not an NFT collection this vault can send.',
    ownAddress: 'That is this account’s own address.',
    badTokenId: 'Bad token id',
    oneAtATime: 'An ERC-721 is sent one at a time.',
    enterCount: 'Enter how many to send.',
  },
  zh: {
    signing: '正在用后量子密钥签名，可能需要几秒钟…',
    checking: '正在确认能否完成…',
    notLive: '后量子账户还没有在 {network} 上启用。',
    cantCheckFirst: '当前的 {network} 连接无法在签名前检查这个账户的首次转账，所以没有签名。稍后再试。',
    wouldFail: '这笔操作在链上会失败，所以没有签名。检查一下金额和代币。',
    feeRose: '报价后网络费上涨了，所以没有签名。重新获取报价。',
    dearerThanShown: '网络费已高于你看到的上限，所以没有签名。先看看新的网络费。',
    needsMoreThanQuoted: '这笔兑换现在需要的网络费高于报价，所以没有签名。重新获取报价。',
    feeTooHigh: '{network} 的网络费目前高于这个账户的上限，所以没有签名。稍后再试。',
    tooMuchGas: '这笔操作需要的网络费超出这个账户的上限，所以没有签名。',
    leaveRoom: '预留网络费：除金额外还需要约 {amount} {symbol}。没用完的部分留在账户里。',
    payerShort: '网络费先由你的主账户垫付，大部分会退回。主账户在 {network} 上需要约 {amount} {symbol}。',
    payerDelegated: '你的 Ethereum 主地址已委托给智能账户，不能为金库垫付网络费。没有签名。',
    notRechecked: '无法确认这笔操作仍能完成，所以没有发送。资金没有变动，再试一次。',
    notAccepted: '网络不会接受这笔操作，所以没有发送。资金没有变动，再试一次。',
    notRun: '交易已上链，但没有执行这笔操作。再次转账之前，先核对余额。',
    reverted: '操作没有完成，资金没有变动，但扣了网络费。',
    unconfirmed: '还没有确认，仍可能完成。再次转账之前，先核对余额。',
    resultUnread: '操作已上链，但无法确认结果。再次转账之前，先核对余额。',
    expired: '网络没有及时处理，资金没有变动。',
    displaced: '这个账户之前的一笔操作先完成了。再次转账之前，先核对余额。',
    earlierWaits: '这个金库的上一笔转账还在等待 {network} 确认。过几分钟再转。',
    earlierLanded: '上一笔操作其实已经完成。再次转账之前，先核对余额。',
    earlierReverted: '上一笔操作已上链但没有完成，资金没有变动，只扣了网络费。重试之前，先核对余额。',
    earlierUnknown:
      '这个账户有一笔操作已上链，但无法确认是哪一笔（助记词可能也在其他设备上使用）。再次转账之前，先核对余额。',
    nothing: '没有可转出的资金',
    keySpent: '这把密钥已达到签名次数上限，先更换密钥。',
    notUsedYet: '这个账户还没有使用过，不需要更换密钥。',
    depositSmall: '预存的网络费太少，不值得转出，之后的转账会用掉它。',
    notContract: '这个地址在 {network} 上不是智能合约。',
    notNft: '这个智能合约不是金库能转出的 NFT 系列。',
    ownAddress: '这是这个账户自己的地址。',
    badTokenId: 'NFT 编号不对',
    oneAtATime: 'ERC-721 每次只能转出一个。',
    enterCount: '输入要转出的数量。',
  },
  ja: {
    signing: '耐量子の鍵で署名中。数秒かかることがあります…',
    checking: '完了できるか確認中…',
    notLive: '{network}の耐量子アカウントはまだ使えません。',
    cantCheckFirst:
      '今の{network}への接続では、このアカウントの最初の送金を署名前に確認できないため、署名しませんでした。少し待ってからもう一度試してください。',
    wouldFail: 'オンチェーンで失敗するため、署名しませんでした。金額とコインを確認してください。',
    feeRose: '見積もりのあとに手数料が上がったため、署名しませんでした。見積もりを取り直してください。',
    dearerThanShown: '手数料が表示した上限を超えたため、署名しませんでした。新しい手数料を確認してください。',
    needsMoreThanQuoted:
      'このスワップの手数料が見積もりを超えるため、署名しませんでした。見積もりを取り直してください。',
    feeTooHigh:
      '{network}の手数料が今はこのアカウントの上限を超えるため、署名しませんでした。あとでもう一度試してください。',
    tooMuchGas: 'この操作はこのアカウントの手数料の上限を超えるため、署名しませんでした。',
    leaveRoom:
      '手数料の分を残してください。金額のほかに約{amount} {symbol}が必要です。使わなかった分はアカウントに残ります。',
    payerShort:
      '手数料はメインアカウントが立て替え、ほとんどが戻ります。{network}に約{amount} {symbol}が必要です。',
    payerDelegated:
      'Ethereumのメインアドレスはスマートアカウントに委任されているため、金庫の手数料を立て替えられません。署名していません。',
    notRechecked:
      'まだ完了できるか確認できなかったため、送りませんでした。資産はそのままです。もう一度試してください。',
    notAccepted:
      'ネットワークがこの操作を受け付けないため、送りませんでした。資産はそのままです。もう一度試してください。',
    notRun: '取引は記録されましたが、操作は実行されませんでした。もう一度送る前に残高を確認してください。',
    reverted: '操作は完了しませんでした。資産はそのままですが、手数料はかかりました。',
    unconfirmed:
      'まだ確認できません。これから完了する可能性があります。もう一度送る前に残高を確認してください。',
    resultUnread: '操作は記録されましたが、結果を確認できません。もう一度送る前に残高を確認してください。',
    expired: 'ネットワークが時間内に処理しませんでした。資産はそのままです。',
    displaced: 'このアカウントの前の操作が、代わりに完了しました。もう一度送る前に残高を確認してください。',
    earlierWaits: 'この金庫の前の送金は、まだ{network}で確認待ちです。数分待ってから送ってください。',
    earlierLanded: '前の操作はすでに完了していました。もう一度送る前に残高を確認してください。',
    earlierReverted:
      '前の操作は記録されましたが、完了しませんでした。資産はそのままで、手数料だけかかりました。もう一度試す前に残高を確認してください。',
    earlierUnknown:
      'このアカウントの操作が1件記録されましたが、どれかを確認できません（同じフレーズをほかの端末でも使っている可能性があります）。もう一度送る前に残高を確認してください。',
    nothing: '送るものがありません',
    keySpent: 'この鍵は署名の上限に達しました。先に鍵を交換してください。',
    notUsedYet: 'このアカウントはまだ使われていないため、鍵の交換は必要ありません。',
    depositSmall: '手数料の預け分は少なく、移すほどではありません。次の送金で使われます。',
    notContract: 'このアドレスは{network}のコントラクトではありません。',
    notNft: 'このコントラクトは、金庫から送れるNFTコレクションではありません。',
    ownAddress: 'このアカウント自身のアドレスです。',
    badTokenId: 'NFTの番号が正しくありません',
    oneAtATime: 'ERC-721は1つずつ送ります。',
    enterCount: '送る数を入力してください。',
  },
  ko: {
    signing: '양자 내성 키로 서명 중. 몇 초 걸릴 수 있어요…',
    checking: '완료할 수 있는지 확인 중…',
    notLive: '{network}에서는 아직 양자 내성 계정을 쓸 수 없어요.',
    cantCheckFirst:
      '지금 {network} 연결로는 이 계정의 첫 송금을 서명 전에 확인할 수 없어서 서명하지 않았어요. 잠시 후 다시 시도해 주세요.',
    wouldFail: '온체인에서 실패할 작업이라 서명하지 않았어요. 금액과 코인을 확인해 주세요.',
    feeRose: '견적을 받은 뒤 수수료가 올라서 서명하지 않았어요. 견적을 다시 받아 주세요.',
    dearerThanShown:
      '네트워크 수수료가 표시된 상한보다 올라서 서명하지 않았어요. 새 수수료를 먼저 확인해 주세요.',
    needsMoreThanQuoted:
      '이 스왑에 드는 수수료가 견적보다 많아져서 서명하지 않았어요. 견적을 다시 받아 주세요.',
    feeTooHigh:
      '{network} 수수료가 지금 이 계정의 한도를 넘어서 서명하지 않았어요. 나중에 다시 시도해 주세요.',
    tooMuchGas: '이 계정의 수수료 한도를 넘는 작업이라 서명하지 않았어요.',
    leaveRoom:
      '수수료를 남겨 주세요. 금액 외에 {amount} {symbol} 정도가 필요해요. 쓰지 않은 수수료는 계정에 남아요.',
    payerShort:
      '수수료는 메인 계정이 먼저 내고 대부분 돌려받아요. {network}에 {amount} {symbol} 정도가 필요해요.',
    payerDelegated:
      'Ethereum 메인 주소가 스마트 계정에 위임돼 있어서 금고 수수료를 먼저 낼 수 없어요. 서명하지 않았어요.',
    notRechecked:
      '여전히 완료할 수 있는지 확인하지 못해서 보내지 않았어요. 돈은 그대로 있어요. 다시 시도해 주세요.',
    notAccepted: '네트워크가 받지 않을 작업이라 보내지 않았어요. 돈은 그대로 있어요. 다시 시도해 주세요.',
    notRun: '거래는 기록됐지만 작업은 실행되지 않았어요. 다시 보내기 전에 잔액을 확인해 주세요.',
    reverted: '작업이 완료되지 않았어요. 돈은 그대로지만 수수료는 나갔어요.',
    unconfirmed: '아직 확인되지 않았어요. 나중에 완료될 수도 있어요. 다시 보내기 전에 잔액을 확인해 주세요.',
    resultUnread: '작업은 기록됐지만 결과를 확인하지 못했어요. 다시 보내기 전에 잔액을 확인해 주세요.',
    expired: '네트워크가 제때 처리하지 않았어요. 돈은 그대로 있어요.',
    displaced: '이 계정의 이전 작업이 대신 완료됐어요. 다시 보내기 전에 잔액을 확인해 주세요.',
    earlierWaits: '이 금고의 지난 송금이 아직 {network}에서 확인을 기다려요. 몇 분 뒤에 다시 보내 주세요.',
    earlierLanded: '지난 작업은 이미 완료됐어요. 다시 보내기 전에 잔액을 확인해 주세요.',
    earlierReverted:
      '지난 작업은 기록됐지만 완료되지 않았어요. 돈은 그대로고 수수료만 나갔어요. 다시 시도하기 전에 잔액을 확인해 주세요.',
    earlierUnknown:
      '이 계정의 작업 하나가 기록됐지만 어떤 작업인지 확인하지 못했어요(같은 복구 문구를 다른 기기에서도 쓰고 있을 수 있어요). 다시 보내기 전에 잔액을 확인해 주세요.',
    nothing: '보낼 것이 없어요',
    keySpent: '이 키는 서명 한도에 도달했어요. 먼저 키를 교체해 주세요.',
    notUsedYet: '아직 쓰지 않은 계정이라 키를 교체할 필요가 없어요.',
    depositSmall: '맡겨 둔 수수료가 적어서 옮길 만하지 않아요. 다음 송금에 쓰여요.',
    notContract: '이 주소는 {network}의 컨트랙트가 아니에요.',
    notNft: '금고에서 보낼 수 있는 NFT 컬렉션이 아니에요.',
    ownAddress: '이 계정의 주소예요.',
    badTokenId: 'NFT 번호가 맞지 않아요',
    oneAtATime: 'ERC-721은 한 번에 하나씩 보내요.',
    enterCount: '보낼 개수를 입력해 주세요.',
  },
})
