import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useGuideT } = defineDictionary({
  en: {
    'guide.subtitle': 'What the wallet does, and how',
    'guide.toc.what': 'What it is',
    'guide.toc.around': 'Around the wallet',
    'guide.toc.receive': 'Receive',
    'guide.toc.send': 'Send',
    'guide.toc.swap': 'Swap',
    'guide.toc.multi': 'Accounts',
    'guide.toc.private': 'Privacy',
    'guide.toc.backup': 'Backup',
    'guide.toc.card': 'Card',
    'guide.toc.safety': 'Staying safe',

    'guide.what.eyebrow': 'The idea',
    'guide.what.p1':
      'ZELVAR is a wallet that <b>only you can open</b>. Its keys are on this device, locked with your password or passkey.',
    'guide.what.p2':
      'There’s no account to sign up for. The networks know who owns which coins, and the wallet has the keys to yours.',
    'guide.what.check1': 'One recovery phrase for every network',
    'guide.what.check2': 'You see a payment before it’s signed',
    'guide.what.check3': 'Nobody else has your keys',
    'guide.what.warn':
      '<b>Nobody can reset it for you.</b> Without the recovery phrase or a backup, a lost device takes the money with it.',

    'guide.around.eyebrow': 'The sections',
    'guide.around.intro':
      'In power mode the bar leads to these parts. In simple mode you find them under “Everything”.',
    'guide.around.wallet': 'Wallet',
    'guide.around.walletDesc':
      'What you have on every network, and the buttons to buy, swap, send and receive.',
    'guide.around.trade': 'Trade',
    'guide.around.tradeDesc': 'Markets, swaps, lending, staking and private money, one tile each.',
    'guide.around.agent': 'Agent',
    'guide.around.agentDesc': 'Answers questions about your money and prepares payments. You approve them.',
    'guide.around.nfts': 'NFTs',
    'guide.around.nftsDesc': 'Yours on EVM networks, Solana and Bitcoin.',
    'guide.around.settings': 'Settings',
    'guide.around.settingsDesc': 'Language, look, privacy, safety and networks.',
    'guide.around.mode':
      'Too much at once? <b>Switch to simple mode</b> in the settings keeps only the everyday things. There, “You” leads back.',
    'guide.around.networth':
      'The total counts every coin with a known price. Monero and Zcash have a sum of their own.',
    'guide.around.shot': 'The wallet with its total and holdings',

    'guide.receive.eyebrow': 'Money in',
    'guide.receive.title': 'Receive',
    'guide.receive.p1': 'Press <b>Receive</b>, then show the code or copy the address.',
    'guide.receive.evm': 'EVM networks',
    'guide.receive.evmDesc': 'Monad, Ethereum, Base and the others share one address. It begins with 0x.',
    'guide.receive.sol': 'Solana',
    'guide.receive.solDesc': 'One address for SOL and every other coin on Solana.',
    'guide.receive.otherDesc': 'Each has an address of its own, further down in the list.',
    'guide.receive.p2':
      'Whoever sends has to choose <b>the network that the address belongs to</b>. On another one, the money may be lost.',
    'guide.receive.shot': 'Receive, with its QR code',

    'guide.send.eyebrow': 'Money out',
    'guide.send.title': 'Send',
    'guide.send.intro': 'Three steps, and nothing moves before the last.',
    'guide.send.step1': 'Who gets it',
    'guide.send.step1Desc': 'A contact, an address, or a name that ends in .eth or .sol.',
    'guide.send.step2': 'How much',
    'guide.send.step2Desc': 'In the coin or in dollars.',
    'guide.send.step3': 'Check and send',
    'guide.send.step3Desc': 'Look at the name, the sum, the network and the fee once more. Then confirm.',
    'guide.send.fee':
      'Networks take <b>a fee in their own coin</b>, such as MON on Monad. Keep a little of it.',
    'guide.send.warn': 'No network takes a payment back. Compare the address before you confirm.',
    'guide.send.shot': 'A payment, ready to check',

    'guide.swap.eyebrow': 'One coin for another',
    'guide.swap.title': 'Swap',
    'guide.swap.p1': 'Swap turns one coin into another, <b>even from one network to another</b>.',
    'guide.swap.p2':
      'ZELVAR asks several services at once and <b>suggests a route</b>. You can pick another.',
    'guide.swap.check1': 'You see the least you get before you confirm',
    'guide.swap.check2': 'Fees are listed, or already in the quote',
    'guide.swap.check3':
      'Before you buy an unknown coin with money on the same network, ZELVAR checks whether it can be sold again',
    'guide.swap.shotTrade': 'The Trade section with its tiles',
    'guide.swap.shotSwap': 'A swap: what you pay and what you get',

    'guide.multi.eyebrow': 'More than one',
    'guide.multi.title': 'Several accounts',
    'guide.multi.p1':
      'A wallet can hold <b>several accounts</b>, each with addresses of its own. So savings stay apart from everyday money.',
    'guide.multi.vs': 'Account or wallet',
    'guide.multi.vsDesc':
      'Accounts that you add come from your recovery phrase. A wallet that you import has a phrase of its own: keep that one too.',
    'guide.multi.switching': 'Changing accounts',
    'guide.multi.switchingDesc': 'Press the name at the top. There you can add one, too.',
    'guide.multi.divizoviDesc':
      'Buys one coin with several accounts at once. It’s in “Buy any coin”, as “Buy with several accounts”.',

    'guide.private.eyebrow': 'Who sees what',
    'guide.private.p1':
      'Networks are public. <b>Whoever knows your address sees what you have</b> and whom you pay.',
    'guide.private.balance': 'A <b>private balance</b>, under Trade, hides the sums.',
    'guide.private.receive':
      '<b>Receive privately</b>, under Receive, makes a fresh address for each payment.',
    'guide.private.p3':
      'With <b>privacy mode</b>, in the settings, nobody is asked for prices, charts and history. They then stay empty.',

    'guide.backup.eyebrow': 'Before you need it',
    'guide.backup.title': 'Backup',
    'guide.backup.intro': 'If this device is lost, either of these brings the money back.',
    'guide.backup.phrase': 'Recovery phrase',
    'guide.backup.phraseDesc':
      'Words on paper. They bring back every account that was made from them, in other wallets too.',
    'guide.backup.vault': 'Backup file',
    'guide.backup.vaultDesc':
      'Every phrase and key in one file, locked with a password. Keep it somewhere other than on this device.',
    'guide.backup.restore':
      'On a new device, choose <b>I have a phrase</b>, or <b>Restore a backup file</b> under “More ways in”.',
    'guide.backup.autoLock': 'Lock by itself',
    'guide.backup.autoLockDesc': 'The wallet locks when nobody has touched it for as long as you choose.',
    'guide.backup.panic': 'Remove after wrong passwords',
    'guide.backup.panicDesc':
      'Off until you choose a number. After that many, the wallet leaves this device, and only a backup brings it back.',
    'guide.backup.shot': 'Safety, in the settings',

    'guide.card.eyebrow': 'From your bank',
    'guide.card.title': 'Add money by card',
    'guide.card.p1':
      '<b>Add money</b>, under Trade, leads to services that take cards. They may ask who you are; ZELVAR doesn’t. The coins go to your address.',

    'guide.safety.eyebrow': 'Five habits',
    'guide.safety.never': '<b>Never give anybody your recovery phrase</b>, and never enter it on a site.',
    'guide.safety.weNever':
      '<b>ZELVAR never asks for it</b> in a message. Only you enter it, to open your wallet.',
    'guide.safety.verify': '<b>Compare the whole address</b>, not only its ends.',
    'guide.safety.small': '<b>Send a small sum first</b> when something is new.',
    'guide.safety.sign': '<b>Sign only what you understand.</b> A site can ask for more than it says.',
    'guide.safety.warn':
      'Whoever has your recovery phrase has your money. Whoever asks for it wants your money.',

    'guide.done': 'Back to the wallet',
    'guide.footer': 'The guide stays at the top of the wallet, and in simple mode under “Everything”.',
  },
  zh: {
    'guide.subtitle': '钱包能做什么，怎么做',
    'guide.toc.what': '这是什么',
    'guide.toc.around': '认识钱包',
    'guide.toc.receive': '收款',
    'guide.toc.send': '转账',
    'guide.toc.swap': '兑换',
    'guide.toc.multi': '账户',
    'guide.toc.private': '隐私',
    'guide.toc.backup': '备份',
    'guide.toc.card': '银行卡',
    'guide.toc.safety': '保护资金',

    'guide.what.eyebrow': '基本想法',
    'guide.what.p1': 'ZELVAR 是<b>只有你能打开</b>的钱包。私钥在这台设备上，用你的密码或通行密钥锁住。',
    'guide.what.p2': '不用注册账号。网络记录哪些代币归谁，钱包保管你那一份的私钥。',
    'guide.what.check1': '一套助记词，通用所有网络',
    'guide.what.check2': '签名之前，你会先看到转账内容',
    'guide.what.check3': '别人没有你的私钥',
    'guide.what.warn': '<b>没有人能替你重置。</b>没有助记词或备份，设备丢了，资金也就没了。',

    'guide.around.eyebrow': '各个栏目',
    'guide.around.intro': '在专业模式下，导航栏通往这些部分；简洁模式下，在“全部功能”里找到它们。',
    'guide.around.wallet': '钱包',
    'guide.around.walletDesc': '你在每个网络上的资产，以及买入、兑换、转账和收款按钮。',
    'guide.around.trade': '交易',
    'guide.around.tradeDesc': '行情、兑换、借贷、质押和私密资金，各有一个入口。',
    'guide.around.agent': 'AI 助手',
    'guide.around.agentDesc': '回答关于资金的问题，准备转账，由你来同意。',
    'guide.around.nfts': 'NFT',
    'guide.around.nftsDesc': '你在 EVM 网络、Solana 和 Bitcoin 上的 NFT。',
    'guide.around.settings': '设置',
    'guide.around.settingsDesc': '语言、外观、隐私、安全和网络。',
    'guide.around.mode': '内容太多？在设置里<b>切换到简洁模式</b>，只留下日常功能。想换回来，点“我的”。',
    'guide.around.networth': '总额包含所有价格已知的代币。Monero 和 Zcash 单独合计。',
    'guide.around.shot': '钱包首页：总额和资产',

    'guide.receive.eyebrow': '资金进来',
    'guide.receive.title': '收款',
    'guide.receive.p1': '点<b>收款</b>，出示二维码，或复制地址。',
    'guide.receive.evm': 'EVM 网络',
    'guide.receive.evmDesc': 'Monad、Ethereum、Base 等共用一个地址，以 0x 开头。',
    'guide.receive.sol': 'Solana',
    'guide.receive.solDesc': 'SOL 和 Solana 上的其他代币共用一个地址。',
    'guide.receive.otherDesc': '各有自己的地址，在列表下方。',
    'guide.receive.p2': '对方必须选择<b>这个地址所属的网络</b>。选错网络，资金可能找不回来。',
    'guide.receive.shot': '收款页面和二维码',

    'guide.send.eyebrow': '资金出去',
    'guide.send.title': '转账',
    'guide.send.intro': '共三步，最后一步之前资金不会动。',
    'guide.send.step1': '转给谁',
    'guide.send.step1Desc': '联系人、地址，或以 .eth、.sol 结尾的名称。',
    'guide.send.step2': '转多少',
    'guide.send.step2Desc': '按代币数量或美元金额输入。',
    'guide.send.step3': '核对并转账',
    'guide.send.step3Desc': '再看一遍收款人、金额、网络和费用，然后确认。',
    'guide.send.fee': '网络会用<b>自己的代币收取费用</b>，比如 Monad 上的 MON。记得留一点。',
    'guide.send.warn': '网络不会退回转账。确认之前，先核对地址。',
    'guide.send.shot': '等待核对的转账',

    'guide.swap.eyebrow': '换成另一种代币',
    'guide.swap.title': '兑换',
    'guide.swap.p1': '兑换把一种代币换成另一种，<b>跨网络也行</b>。',
    'guide.swap.p2': 'ZELVAR 同时询问多家服务，<b>推荐一条路径</b>，你也可以另选。',
    'guide.swap.check1': '确认之前，先看到最少收到多少',
    'guide.swap.check2': '费用会列出，或已包含在报价里',
    'guide.swap.check3': '用同一网络上的资金买入陌生代币之前，ZELVAR 会查看它能不能再卖出',
    'guide.swap.shotTrade': '交易栏目的各个入口',
    'guide.swap.shotSwap': '兑换：付出什么，收到什么',

    'guide.multi.eyebrow': '不止一个',
    'guide.multi.title': '多个账户',
    'guide.multi.p1': '一个钱包可以有<b>多个账户</b>，各有自己的地址。这样，存款和日常用的钱可以分开。',
    'guide.multi.vs': '账户还是钱包',
    'guide.multi.vsDesc': '添加的账户来自你的助记词。导入的钱包有自己的助记词，也要保管好。',
    'guide.multi.switching': '切换账户',
    'guide.multi.switchingDesc': '点顶部的名称，在那里也能添加账户。',
    'guide.multi.divizoviDesc': '用多个账户同时买入一种代币。在“买入任意代币”里，选“用多个账户买入”。',

    'guide.private.eyebrow': '谁能看到什么',
    'guide.private.p1': '网络是公开的。<b>知道你地址的人，就能看到你有什么</b>、转给了谁。',
    'guide.private.balance': '交易里的<b>私密余额</b>隐藏金额。',
    'guide.private.receive': '收款里的<b>私密收款</b>，每笔都用新地址。',
    'guide.private.p3': '在设置里打开<b>隐私模式</b>，就不会向外查询价格、图表和记录。它们会是空的。',

    'guide.backup.eyebrow': '提前准备',
    'guide.backup.title': '备份',
    'guide.backup.intro': '设备丢了，靠下面任意一种都能找回资金。',
    'guide.backup.phrase': '助记词',
    'guide.backup.phraseDesc': '写在纸上的单词。由它们生成的账户都能恢复，在其他钱包里也行。',
    'guide.backup.vault': '备份文件',
    'guide.backup.vaultDesc': '一个文件装下所有助记词和私钥，用密码锁住。不要只放在这台设备上。',
    'guide.backup.restore': '在新设备上，选<b>我有助记词</b>，或在“其他方式”里选<b>用备份文件恢复</b>。',
    'guide.backup.autoLock': '自动锁定',
    'guide.backup.autoLockDesc': '无人操作达到你选的时间，钱包就会锁定。',
    'guide.backup.panic': '密码多次错误后移除',
    'guide.backup.panicDesc': '选好次数后才会开启。达到次数，钱包就从本设备移除，只有备份能找回。',
    'guide.backup.shot': '设置里的安全选项',

    'guide.card.eyebrow': '从银行来',
    'guide.card.title': '用银行卡充值',
    'guide.card.p1':
      '交易里的<b>充值</b>会带你到支持银行卡的服务。它们可能要核实身份，ZELVAR 不会。代币会到你的地址。',

    'guide.safety.eyebrow': '五个习惯',
    'guide.safety.never': '<b>不要把助记词给任何人</b>，也不要在网站上输入。',
    'guide.safety.weNever': '<b>ZELVAR 不会发消息索要助记词。</b>只有你自己打开钱包时才会输入。',
    'guide.safety.verify': '<b>核对整个地址</b>，不要只看开头和结尾。',
    'guide.safety.small': '第一次操作时，<b>先转一小笔</b>。',
    'guide.safety.sign': '<b>只签你看得懂的内容。</b>网站要的可能比它说的多。',
    'guide.safety.warn': '谁有你的助记词，谁就有你的资金。索要它的人，要的是你的资金。',

    'guide.done': '返回钱包',
    'guide.footer': '指南一直在钱包顶部；简洁模式下，在“全部功能”里。',
  },
  ja: {
    'guide.subtitle': 'ウォレットでできることと、その方法',
    'guide.toc.what': 'これは何か',
    'guide.toc.around': '画面の見かた',
    'guide.toc.receive': '受け取る',
    'guide.toc.send': '送る',
    'guide.toc.swap': 'スワップ',
    'guide.toc.multi': 'アカウント',
    'guide.toc.private': 'プライバシー',
    'guide.toc.backup': 'バックアップ',
    'guide.toc.card': 'カード',
    'guide.toc.safety': '資産を守る',

    'guide.what.eyebrow': '考え方',
    'guide.what.p1':
      'ZELVARは、<b>持ち主だけが開ける</b>ウォレットです。鍵はこの端末にあり、パスワードかパスキーで保護されています。',
    'guide.what.p2':
      '会員登録はありません。どのコインが誰のものかはネットワークが記録し、その鍵をウォレットが持ちます。',
    'guide.what.check1': '1つのリカバリーフレーズで、すべてのネットワークに',
    'guide.what.check2': '署名の前に、送金の内容が見えます',
    'guide.what.check3': 'ほかの誰も鍵を持っていません',
    'guide.what.warn':
      '<b>代わりに再設定できる人はいません。</b>リカバリーフレーズもバックアップもないまま端末をなくすと、資産も失われます。',

    'guide.around.eyebrow': 'それぞれの場所',
    'guide.around.intro':
      'プロモードでは、メニューからこれらの画面に移れます。シンプルモードでは「すべての機能」にあります。',
    'guide.around.wallet': 'ウォレット',
    'guide.around.walletDesc': '各ネットワークの資産と、購入、スワップ、送る、受け取るのボタン。',
    'guide.around.trade': 'トレード',
    'guide.around.tradeDesc': '市場、スワップ、貸し借り、ステーキング、非公開の資産への入口。',
    'guide.around.agent': 'AI',
    'guide.around.agentDesc': '資産についての質問に答え、送金を準備します。承認するのは自分です。',
    'guide.around.nfts': 'NFT',
    'guide.around.nftsDesc': 'EVMネットワーク、Solana、BitcoinにあるNFT。',
    'guide.around.settings': '設定',
    'guide.around.settingsDesc': '言語、見た目、プライバシー、安全、ネットワーク。',
    'guide.around.mode':
      '多すぎると感じたら、設定の<b>シンプルモードに切り替え</b>で、ふだん使うものだけになります。戻るには「自分」を開きます。',
    'guide.around.networth': '合計には、価格がわかるコインがすべて入ります。MoneroとZcashは別に合計します。',
    'guide.around.shot': '合計と保有資産が並ぶウォレット',

    'guide.receive.eyebrow': '入ってくるお金',
    'guide.receive.title': '受け取る',
    'guide.receive.p1': '<b>受け取る</b>を押して、QRコードを見せるか、アドレスをコピーします。',
    'guide.receive.evm': 'EVMネットワーク',
    'guide.receive.evmDesc': 'Monad、Ethereum、Baseなどで共通のアドレスです。0xで始まります。',
    'guide.receive.sol': 'Solana',
    'guide.receive.solDesc': 'SOLも、Solanaのほかのコインも、同じアドレスです。',
    'guide.receive.otherDesc': 'それぞれに専用のアドレスがあり、一覧の下のほうにあります。',
    'guide.receive.p2':
      '送る人は、<b>そのアドレスのネットワーク</b>を選ぶ必要があります。ほかのネットワークで送ると、失われることがあります。',
    'guide.receive.shot': 'QRコードのある受け取り画面',

    'guide.send.eyebrow': '出ていくお金',
    'guide.send.title': '送る',
    'guide.send.intro': '3つのステップです。最後まで資産は動きません。',
    'guide.send.step1': '誰に',
    'guide.send.step1Desc': '連絡先、アドレス、または.ethか.solで終わる名前。',
    'guide.send.step2': 'いくら',
    'guide.send.step2Desc': 'コインの数量でも、ドルでも入力できます。',
    'guide.send.step3': '確認して送る',
    'guide.send.step3Desc': '送り先、金額、ネットワーク、手数料をもう一度見て、確定します。',
    'guide.send.fee':
      'ネットワークは、<b>手数料を自分のコインで</b>受け取ります。MonadならMONです。少し残しておいてください。',
    'guide.send.warn': 'ネットワークは送金を取り消しません。確定の前にアドレスを確かめてください。',
    'guide.send.shot': '確認を待つ送金',

    'guide.swap.eyebrow': '別のコインに',
    'guide.swap.title': 'スワップ',
    'guide.swap.p1': 'スワップは、コインを別のコインに替えます。<b>ネットワークをまたぐこともできます</b>。',
    'guide.swap.p2':
      'ZELVARは複数のサービスに問い合わせ、<b>ルートを1つ提案します</b>。ほかのルートも選べます。',
    'guide.swap.check1': '確定の前に、最低受取額が見えます',
    'guide.swap.check2': '手数料は一覧にあるか、見積もりに含まれています',
    'guide.swap.check3':
      '知られていないコインを同じネットワークの資産で買うときは、また売れるかを先に調べます',
    'guide.swap.shotTrade': '入口が並ぶトレード画面',
    'guide.swap.shotSwap': 'スワップ：支払うものと受け取るもの',

    'guide.multi.eyebrow': 'もう1つ',
    'guide.multi.title': '複数のアカウント',
    'guide.multi.p1':
      '1つのウォレットに<b>複数のアカウント</b>を持てます。アドレスは別々なので、貯めるお金とふだんのお金を分けられます。',
    'guide.multi.vs': 'アカウントとウォレット',
    'guide.multi.vsDesc':
      '追加したアカウントは、自分のリカバリーフレーズから作られます。インポートしたウォレットには別のフレーズがあります。それも保管してください。',
    'guide.multi.switching': 'アカウントの切り替え',
    'guide.multi.switchingDesc': '上にある名前を押します。追加もそこでできます。',
    'guide.multi.divizoviDesc':
      '複数のアカウントで、同じコインを一度に購入します。「コインを購入」の「複数のアカウントで購入」にあります。',

    'guide.private.eyebrow': '誰に何が見えるか',
    'guide.private.p1':
      'ネットワークは公開されています。<b>アドレスを知る人には、残高が見えます</b>。誰に送ったかも見えます。',
    'guide.private.balance': 'トレードにある<b>非公開残高</b>は、金額を隠します。',
    'guide.private.receive': '受け取る画面の<b>非公開で受け取る</b>は、送金ごとに新しいアドレスを作ります。',
    'guide.private.p3':
      '設定の<b>プライバシーモード</b>では、価格、チャート、履歴を外部に問い合わせません。どれも空になります。',

    'guide.backup.eyebrow': '必要になる前に',
    'guide.backup.title': 'バックアップ',
    'guide.backup.intro': '端末をなくしても、どちらかがあれば資産は戻ります。',
    'guide.backup.phrase': 'リカバリーフレーズ',
    'guide.backup.phraseDesc':
      '紙に書いた単語です。そこから作ったアカウントがすべて戻ります。ほかのウォレットでも使えます。',
    'guide.backup.vault': 'バックアップファイル',
    'guide.backup.vaultDesc':
      'すべてのフレーズと鍵を1つのファイルに入れ、パスワードで保護します。この端末とは別の場所に置いてください。',
    'guide.backup.restore':
      '新しい端末では、<b>フレーズを持っている</b>か、「ほかの方法」の<b>バックアップファイルから復元</b>を選びます。',
    'guide.backup.autoLock': '自動ロック',
    'guide.backup.autoLockDesc': '選んだ時間だけ操作がないと、ウォレットがロックされます。',
    'guide.backup.panic': 'パスワードの誤りが続いたら削除',
    'guide.backup.panicDesc':
      '回数を選ぶまではオフです。その回数に達すると、ウォレットはこの端末から削除され、バックアップでしか戻りません。',
    'guide.backup.shot': '設定の「安全」',

    'guide.card.eyebrow': '銀行から',
    'guide.card.title': 'カードで入金',
    'guide.card.p1':
      'トレードの<b>入金</b>から、カードを使えるサービスに移れます。本人確認を求められることがありますが、ZELVARは求めません。コインは自分のアドレスに届きます。',

    'guide.safety.eyebrow': '5つの習慣',
    'guide.safety.never': '<b>リカバリーフレーズは誰にも教えない</b>。サイトにも入力しない。',
    'guide.safety.weNever':
      '<b>ZELVARがメッセージでたずねることはありません</b>。入力するのは、自分でウォレットを開くときだけです。',
    'guide.safety.verify': '<b>アドレスは全体を確かめる</b>。最初と最後だけでは足りません。',
    'guide.safety.small': 'はじめてのときは、<b>少額で試す</b>。',
    'guide.safety.sign': '<b>わかるものだけに署名する</b>。サイトは、説明より多くを求めることがあります。',
    'guide.safety.warn':
      'リカバリーフレーズを持つ人が、資産を持つ人です。たずねてくる人は、資産をねらっています。',

    'guide.done': 'ウォレットに戻る',
    'guide.footer':
      'ガイドは、いつでもウォレットの上から開けます。シンプルモードでは「すべての機能」にあります。',
  },
  ko: {
    'guide.subtitle': '지갑으로 할 수 있는 일과 방법',
    'guide.toc.what': '무엇인가요',
    'guide.toc.around': '둘러보기',
    'guide.toc.receive': '받기',
    'guide.toc.send': '보내기',
    'guide.toc.swap': '스왑',
    'guide.toc.multi': '계정',
    'guide.toc.private': '프라이버시',
    'guide.toc.backup': '백업',
    'guide.toc.card': '카드',
    'guide.toc.safety': '돈 지키기',

    'guide.what.eyebrow': '기본 생각',
    'guide.what.p1':
      'ZELVAR는 <b>나만 열 수 있는</b> 지갑이에요. 키는 이 기기에 있고, 비밀번호나 패스키로 잠겨 있어요.',
    'guide.what.p2':
      '가입할 필요가 없어요. 어떤 코인이 누구 것인지는 네트워크가 기록하고, 내 코인의 키는 지갑이 가지고 있어요.',
    'guide.what.check1': '복구 문구 하나로 모든 네트워크를',
    'guide.what.check2': '서명하기 전에 송금 내용이 보여요',
    'guide.what.check3': '다른 누구도 내 키를 가지고 있지 않아요',
    'guide.what.warn':
      '<b>대신 재설정해 줄 사람이 없어요.</b> 복구 문구도 백업도 없이 기기를 잃어버리면 돈도 잃게 돼요.',

    'guide.around.eyebrow': '화면 살펴보기',
    'guide.around.intro':
      '프로 모드에서는 메뉴에서 이 화면들로 갈 수 있어요. 간편 모드에서는 “모든 기능”에 있어요.',
    'guide.around.wallet': '지갑',
    'guide.around.walletDesc': '네트워크마다 가진 자산과 구매, 스왑, 보내기, 받기 버튼이 있어요.',
    'guide.around.trade': '거래',
    'guide.around.tradeDesc': '시장, 스왑, 대출, 스테이킹, 비공개 자산으로 가는 타일이 있어요.',
    'guide.around.agent': '에이전트',
    'guide.around.agentDesc': '돈에 관한 질문에 답하고 송금을 준비해요. 승인은 내가 해요.',
    'guide.around.nfts': 'NFT',
    'guide.around.nftsDesc': 'EVM 네트워크, Solana, Bitcoin에 있는 내 NFT예요.',
    'guide.around.settings': '설정',
    'guide.around.settingsDesc': '언어, 화면, 프라이버시, 안전, 네트워크를 정해요.',
    'guide.around.mode':
      '너무 많나요? 설정의 <b>간편 모드로 전환</b>을 누르면 자주 쓰는 것만 남아요. 돌아오려면 “나”를 여세요.',
    'guide.around.networth': '총액에는 가격을 아는 코인이 모두 들어가요. Monero와 Zcash는 따로 더해요.',
    'guide.around.shot': '총액과 보유 자산이 있는 지갑 화면',

    'guide.receive.eyebrow': '들어오는 돈',
    'guide.receive.title': '받기',
    'guide.receive.p1': '<b>받기</b>를 누르고 QR을 보여 주거나 주소를 복사하세요.',
    'guide.receive.evm': 'EVM 네트워크',
    'guide.receive.evmDesc': 'Monad, Ethereum, Base 등이 주소 하나를 같이 써요. 0x로 시작해요.',
    'guide.receive.sol': 'Solana',
    'guide.receive.solDesc': 'SOL과 Solana의 다른 코인이 모두 같은 주소를 써요.',
    'guide.receive.otherDesc': '저마다 자기 주소가 있어요. 목록 아래쪽에 있어요.',
    'guide.receive.p2':
      '보내는 사람은 <b>그 주소가 속한 네트워크</b>를 골라야 해요. 다른 네트워크로 보내면 돈을 잃을 수 있어요.',
    'guide.receive.shot': 'QR이 있는 받기 화면',

    'guide.send.eyebrow': '나가는 돈',
    'guide.send.title': '보내기',
    'guide.send.intro': '세 단계예요. 마지막 단계 전에는 돈이 움직이지 않아요.',
    'guide.send.step1': '누구에게',
    'guide.send.step1Desc': '연락처, 주소, 또는 .eth나 .sol로 끝나는 이름이에요.',
    'guide.send.step2': '얼마나',
    'guide.send.step2Desc': '코인 수량이나 달러로 입력해요.',
    'guide.send.step3': '확인하고 보내기',
    'guide.send.step3Desc': '받는 사람, 금액, 네트워크, 수수료를 한 번 더 보고 확정하세요.',
    'guide.send.fee':
      '네트워크는 <b>자기 코인으로 수수료</b>를 받아요. Monad에서는 MON이에요. 조금 남겨 두세요.',
    'guide.send.warn': '네트워크는 송금을 되돌리지 않아요. 확정하기 전에 주소를 맞춰 보세요.',
    'guide.send.shot': '확인을 기다리는 송금',

    'guide.swap.eyebrow': '다른 코인으로',
    'guide.swap.title': '스왑',
    'guide.swap.p1': '스왑은 코인을 다른 코인으로 바꿔요. <b>네트워크가 달라도 돼요</b>.',
    'guide.swap.p2':
      'ZELVAR가 여러 서비스에 물어보고 <b>경로를 하나 추천해요</b>. 다른 경로도 고를 수 있어요.',
    'guide.swap.check1': '확정하기 전에 최소 수령액이 보여요',
    'guide.swap.check2': '수수료는 따로 나오거나 견적에 들어 있어요',
    'guide.swap.check3': '모르는 코인을 같은 네트워크의 돈으로 사기 전에, 다시 팔 수 있는지 알아봐요',
    'guide.swap.shotTrade': '타일이 있는 거래 화면',
    'guide.swap.shotSwap': '스왑: 내는 것과 받는 것',

    'guide.multi.eyebrow': '하나 더',
    'guide.multi.title': '여러 계정',
    'guide.multi.p1':
      '지갑 하나에 <b>계정을 여러 개</b> 둘 수 있어요. 주소가 따로여서 모으는 돈과 쓰는 돈을 나눌 수 있어요.',
    'guide.multi.vs': '계정과 지갑',
    'guide.multi.vsDesc':
      '추가한 계정은 내 복구 문구에서 나와요. 가져온 지갑에는 다른 복구 문구가 있으니 그것도 보관하세요.',
    'guide.multi.switching': '계정 바꾸기',
    'guide.multi.switchingDesc': '위쪽의 이름을 누르세요. 거기서 계정을 추가할 수도 있어요.',
    'guide.multi.divizoviDesc':
      '여러 계정으로 코인 하나를 한꺼번에 사요. “아무 코인이나 구매”의 “여러 계정으로 구매”에 있어요.',

    'guide.private.eyebrow': '누가 무엇을 보나요',
    'guide.private.p1':
      '네트워크는 공개돼 있어요. <b>내 주소를 아는 사람은 내가 가진 것</b>과 누구에게 보냈는지를 볼 수 있어요.',
    'guide.private.balance': '거래에 있는 <b>비공개 잔액</b>은 금액을 숨겨요.',
    'guide.private.receive': '받기에 있는 <b>비공개로 받기</b>는 송금마다 새 주소를 만들어요.',
    'guide.private.p3':
      '설정에서 <b>프라이버시 모드</b>를 켜면 가격, 차트, 내역을 외부에 묻지 않아요. 모두 비어 있게 돼요.',

    'guide.backup.eyebrow': '필요해지기 전에',
    'guide.backup.title': '백업',
    'guide.backup.intro': '기기를 잃어버려도 둘 중 하나만 있으면 돈을 되찾아요.',
    'guide.backup.phrase': '복구 문구',
    'guide.backup.phraseDesc':
      '종이에 적은 단어예요. 여기서 나온 계정을 모두 되찾고, 다른 지갑에서도 쓸 수 있어요.',
    'guide.backup.vault': '백업 파일',
    'guide.backup.vaultDesc':
      '모든 복구 문구와 키를 파일 하나에 담아 비밀번호로 잠가요. 이 기기 말고 다른 곳에 두세요.',
    'guide.backup.restore':
      '새 기기에서는 <b>복구 문구가 있어요</b>를 고르거나 “다른 방법”에서 <b>백업 파일로 복구하기</b>를 고르세요.',
    'guide.backup.autoLock': '자동 잠금',
    'guide.backup.autoLockDesc': '정해 둔 시간 동안 아무도 쓰지 않으면 지갑이 잠겨요.',
    'guide.backup.panic': '비밀번호를 계속 틀리면 삭제',
    'guide.backup.panicDesc':
      '횟수를 고르기 전에는 꺼져 있어요. 그만큼 틀리면 지갑이 이 기기에서 지워지고, 백업으로만 되찾을 수 있어요.',
    'guide.backup.shot': '설정의 “안전”',

    'guide.card.eyebrow': '은행에서',
    'guide.card.title': '카드로 충전',
    'guide.card.p1':
      '거래의 <b>충전</b>에서 카드를 받는 서비스로 갈 수 있어요. 그곳에서는 누구인지 물을 수 있지만 ZELVAR는 묻지 않아요. 코인은 내 주소로 들어와요.',

    'guide.safety.eyebrow': '다섯 가지 습관',
    'guide.safety.never': '<b>복구 문구를 아무에게도 알려 주지 않아요.</b> 사이트에도 입력하지 않아요.',
    'guide.safety.weNever': '<b>ZELVAR는 메시지로 묻지 않아요.</b> 내가 지갑을 열 때만 직접 입력해요.',
    'guide.safety.verify': '<b>주소는 전체를 맞춰 봐요.</b> 앞뒤만 보면 부족해요.',
    'guide.safety.small': '처음이라면 <b>적은 금액부터 보내요.</b>',
    'guide.safety.sign': '<b>이해한 것에만 서명해요.</b> 사이트는 말한 것보다 더 요구할 수 있어요.',
    'guide.safety.warn':
      '복구 문구를 가진 사람이 돈을 가진 사람이에요. 복구 문구를 묻는 사람은 돈을 노리는 거예요.',

    'guide.done': '지갑으로 돌아가기',
    'guide.footer': '가이드는 언제든 지갑 위쪽에서 열 수 있어요. 간편 모드에서는 “모든 기능”에 있어요.',
  },
})
