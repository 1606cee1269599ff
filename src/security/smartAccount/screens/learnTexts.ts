import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useLearnT } = defineDictionary({
  en: {
    'smart.back': 'Back to ZELVAR',
    'smart.title': 'What a passkey account is',
    'smart.sub': 'The same account on Monad, with a second way to sign.',
    'smart.get.q': 'What do I get?',
    'smart.get.approvals': '<b>Approval by passkey.</b> Your face, finger or device PIN signs each payment.',
    'smart.get.fees': '<b>No MON for fees.</b> ZELVAR pays for what a passkey signs, while its budget lasts.',
    'smart.get.recovery':
      '<b>A way out without the wallet.</b> On <recover>the recovery page</recover> a passkey alone moves your money.',
    'smart.get.address': '<b>The same address.</b> Nothing has to be moved, and nobody has to be told.',
    'smart.get.seed': '<b>Your recovery phrase still works,</b> with all the power it had.',
    'smart.not.q': 'What doesn’t it do?',
    'smart.not.control': 'It gives ZELVAR no control. Only your keys and passkeys sign.',
    'smart.not.funds':
      'It doesn’t protect your money from somebody who has your recovery phrase, or one of your passkeys.',
    'smart.not.chains':
      'It works on Monad only. What you hold on other networks still needs the recovery phrase.',
    'smart.not.permanent':
      'It isn’t for good. You can revoke any passkey, or make the account a plain one again.',
    'smart.how.q': 'How does it work?',
    'smart.how.p1':
      'Your account’s key points the account at <contract>the passkey contract</contract> (EIP-7702). From then on your address runs that code.',
    'smart.how.p2':
      'Your device makes a passkey, and its public half is enrolled on the account. The secret half stays with your device or passkey manager.',
    'smart.how.p3':
      'A passkey signs <b>exactly one payment</b>, good for ten minutes. The contract checks the signature before anything moves.',
    'smart.how.p4':
      'If you lose the wallet, open <path>/recover</path> on this site on any device that has the passkey. Keep the account’s address: you need it there.',
    'smart.why.q': 'Why would I want it?',
    'smart.why.p1':
      'A recovery phrase can be lost, or typed into the wrong site. A passkey is nothing you type, and answers only the site that it was made for.',
    'smart.why.p2': 'With both, you can lose one and still reach your money on Monad.',
  },
  zh: {
    'smart.back': '返回 ZELVAR',
    'smart.title': '什么是通行密钥账户',
    'smart.sub': '还是 Monad 上的同一个账户，只是多了一种签名方式。',
    'smart.get.q': '我能得到什么？',
    'smart.get.approvals': '<b>用通行密钥确认。</b>每笔转账用面容、指纹或设备 PIN 签名。',
    'smart.get.fees': '<b>不用 MON 付网络费。</b>在预算之内，通行密钥签名的交易由 ZELVAR 代付。',
    'smart.get.recovery':
      '<b>没有钱包也能转出。</b>在<recover>恢复页面</recover>，只凭通行密钥就能转走资金。',
    'smart.get.address': '<b>地址不变。</b>不用转移资产，也不用通知任何人。',
    'smart.get.seed': '<b>助记词照常有效，</b>权限和以前一样。',
    'smart.not.q': '它不会做什么？',
    'smart.not.control': '它不会把控制权交给 ZELVAR，只有你的私钥和通行密钥能签名。',
    'smart.not.funds': '它挡不住拿到你的助记词或任何一个通行密钥的人。',
    'smart.not.chains': '它只在 Monad 上有效，其他网络的资产仍然需要助记词。',
    'smart.not.permanent': '它不是永久的。你可以取消任何通行密钥，或把账户恢复成普通账户。',
    'smart.how.q': '它是怎么工作的？',
    'smart.how.p1':
      '账户的私钥把账户指向<contract>通行密钥智能合约</contract>（EIP-7702），之后你的地址就运行这段代码。',
    'smart.how.p2': '设备创建一个通行密钥，公钥登记在账户上，私密的部分留在设备或通行密钥管理器里。',
    'smart.how.p3': '通行密钥每次<b>只为一笔转账</b>签名，10 分钟内有效。智能合约验证签名后才会转出。',
    'smart.how.p4':
      '如果钱包丢了，在任何有通行密钥的设备上打开本网站的 <path>/recover</path>。记下账户地址，到时会用到。',
    'smart.why.q': '为什么要用它？',
    'smart.why.p1': '助记词可能丢失，也可能被输进错误的网站。通行密钥不用输入，而且只响应创建它的网站。',
    'smart.why.p2': '两者都有时，丢了一个也还能动用 Monad 上的资金。',
  },
  ja: {
    'smart.back': 'ZELVARに戻る',
    'smart.title': 'パスキーアカウントとは',
    'smart.sub': 'Monadの同じアカウントに、署名の方法がもう1つ加わります。',
    'smart.get.q': '何ができますか？',
    'smart.get.approvals': '<b>パスキーで承認。</b>顔、指紋、端末のPINで送金ごとに署名します。',
    'smart.get.fees':
      '<b>手数料のMONが不要。</b>予算の範囲で、パスキーで署名した取引の手数料をZELVARが負担します。',
    'smart.get.recovery':
      '<b>ウォレットがなくても。</b><recover>復元ページ</recover>では、パスキーだけで資金を動かせます。',
    'smart.get.address': '<b>アドレスはそのまま。</b>資産を移す必要も、誰かに知らせる必要もありません。',
    'smart.get.seed': '<b>リカバリーフレーズも有効。</b>これまでと同じように使えます。',
    'smart.not.q': 'できないことは？',
    'smart.not.control': 'ZELVARに権限は渡りません。署名できるのは自分の鍵とパスキーだけです。',
    'smart.not.funds': 'リカバリーフレーズやパスキーを手に入れた人から資金を守ることはできません。',
    'smart.not.chains':
      '使えるのはMonadだけです。ほかのネットワークの資産には、リカバリーフレーズが必要です。',
    'smart.not.permanent':
      'ずっと続くわけではありません。パスキーの取り消しも、通常のアカウントに戻すこともできます。',
    'smart.how.q': '仕組みは？',
    'smart.how.p1':
      'アカウントの鍵で、アカウントを<contract>パスキー用コントラクト</contract>に向けます（EIP-7702）。以後、アドレスはそのコードで動きます。',
    'smart.how.p2':
      '端末がパスキーを作り、公開鍵だけをアカウントに登録します。秘密の部分は端末かパスキーマネージャーに残ります。',
    'smart.how.p3':
      'パスキーが署名するのは<b>送金1件だけ</b>で、10分間有効です。コントラクトが署名を検証してから資金が動きます。',
    'smart.how.p4':
      'ウォレットをなくしたら、パスキーのある端末でこのサイトの<path>/recover</path>を開きます。アカウントのアドレスが必要なので、控えておいてください。',
    'smart.why.q': 'なぜ使うのですか？',
    'smart.why.p1':
      'リカバリーフレーズは、なくしたり偽のサイトに入力したりするおそれがあります。パスキーは入力が不要で、作成したサイトにだけ応答します。',
    'smart.why.p2': '両方あれば、片方をなくしてもMonadの資金を動かせます。',
  },
  ko: {
    'smart.back': 'ZELVAR로 돌아가기',
    'smart.title': '패스키 계정이란',
    'smart.sub': 'Monad의 같은 계정에 서명 방법이 하나 더 생겨요.',
    'smart.get.q': '무엇이 좋아지나요?',
    'smart.get.approvals': '<b>패스키로 승인.</b> 얼굴, 지문, 기기 PIN으로 송금마다 서명해요.',
    'smart.get.fees':
      '<b>수수료용 MON이 필요 없어요.</b> 예산 안에서 패스키로 서명한 거래는 ZELVAR가 부담해요.',
    'smart.get.recovery':
      '<b>지갑 없이도 꺼내요.</b> <recover>복구 페이지</recover>에서 패스키만으로 돈을 옮겨요.',
    'smart.get.address': '<b>주소는 그대로.</b> 자산을 옮기거나 누구에게 알릴 필요가 없어요.',
    'smart.get.seed': '<b>복구 문구도 그대로</b> 전과 똑같이 쓸 수 있어요.',
    'smart.not.q': '안 되는 것은요?',
    'smart.not.control': 'ZELVAR에 권한을 넘기지 않아요. 내 키와 패스키만 서명해요.',
    'smart.not.funds': '복구 문구나 패스키를 가진 사람에게서 돈을 지켜 주지는 못해요.',
    'smart.not.chains': 'Monad에서만 돼요. 다른 네트워크의 자산에는 여전히 복구 문구가 필요해요.',
    'smart.not.permanent': '영구적이지 않아요. 패스키 권한을 취소하거나 일반 계정으로 되돌릴 수 있어요.',
    'smart.how.q': '어떻게 동작하나요?',
    'smart.how.p1':
      '계정의 키로 계정을 <contract>패스키 컨트랙트</contract>에 연결해요(EIP-7702). 그때부터 내 주소가 그 코드를 실행해요.',
    'smart.how.p2':
      '기기가 패스키를 만들고 공개 키만 계정에 등록해요. 비밀 부분은 기기나 패스키 관리자에 남아요.',
    'smart.how.p3':
      '패스키는 <b>송금 딱 한 건</b>에 서명하고 10분 동안 유효해요. 컨트랙트가 서명을 확인한 뒤에야 돈이 움직여요.',
    'smart.how.p4':
      '지갑을 잃어버리면 패스키가 있는 기기에서 이 사이트의 <path>/recover</path> 페이지를 열어 주세요. 계정 주소가 필요하니 적어 두세요.',
    'smart.why.q': '왜 필요한가요?',
    'smart.why.p1':
      '복구 문구는 잃어버리거나 엉뚱한 사이트에 입력할 수 있어요. 패스키는 입력할 필요가 없고, 만든 사이트에만 응답해요.',
    'smart.why.p2': '둘 다 있으면 하나를 잃어도 Monad의 돈을 옮길 수 있어요.',
  },
})
