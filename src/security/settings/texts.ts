/*
 * Holds the words of the settings in English, Chinese, Japanese and Korean and gives them out
 * through one hook. Components call useSettingsT for a lookup function and ask it for a key, with
 * values for the placeholders where a text has them. The four blocks carry the same keys in the
 * same order, so a text that is added, renamed or removed has to change in each of them. The keys
 * starting with 'title.' are also named by the PAGES table, whose type checks that prefix but not
 * the rest of the key.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/**
 * Placeholder names must stay as they are in each language, though their order is free: 3 and 12
 * give '3 of 12 in use' in English, while Japanese puts the total first. The keys ending in '.one'
 * have their number written in, those ending in '.other' take {n}, so 5 gives '5 minutes';
 * languages without a plural still need both. The m tags in the two Monero notes belong to the
 * text and must stay paired. Several notes describe what a setting does, so a change in its
 * behaviour means rewording four texts.
 */
export const { useT: useSettingsT } = defineDictionary({
  en: {
    'title.settings': 'Settings',
    'title.themes': 'Theme',
    'title.layout': 'Layout',
    'title.networks': 'Networks',
    'title.reveal': 'Recovery phrase',
    'title.danger': 'Remove the wallet',

    'sec.display': 'Look',
    'themes.label': 'Theme',
    'themes.classic': 'Classic',
    'layout.custom': 'Your own',
    'shell.power': 'Switch to power mode',
    'shell.simple': 'Switch to simple mode',
    'hideZero.label': 'Hide empty coins',
    'hideZero.note': 'Coins you have none of stay out of your lists.',
    'hideSpam.label': 'Hide unknown coins',
    'hideSpam.note': 'Strangers send worthless coins as bait. They stay folded away.',

    'fastNet.label': 'Faster connection',
    'fastNet.note':
      'Asks the networks through ZELVAR’s relay first. It sees your addresses, never your keys.',

    'sec.privacy': 'Privacy',
    'privacyMode.label': 'Privacy mode',
    'privacyMode.note': 'Price and explorer services aren’t asked. Prices, charts and history stay empty.',

    'sec.security': 'Safety',
    'autoLock.label': 'Lock by itself',
    'autoLock.minute.one': '1 minute',
    'autoLock.minute.other': '{n} minutes',
    'autoLock.hour.one': '1 hour',
    'autoLock.hour.other': '{n} hours',
    'autoLock.note': 'When nobody has touched the wallet for that long.',
    'autoLock.noteExtension':
      'For all pages of the extension together. It also locks when the browser closes.',
    'stayUnlocked.label': 'Stay open after a reload',
    'stayUnlocked.note':
      'From the next unlock on. The password waits sealed in this tab until the wallet locks or the tab closes.',
    'stayUnlocked.iosOff':
      'The wallet asks for its password after each reload, because this version of iOS has known holes. A system update closes them.',
    'panic.label': 'Remove after wrong passwords',
    'panic.after': 'After {n}',
    'panic.note': 'The wallet then leaves this device. Your recovery phrase or a backup file brings it back.',
    'security.reveal': 'Recovery phrase',
    'security.approvals': 'Who may spend your coins',

    'sec.saved': 'Saved',
    'passwords.label': 'Kovra',
    'passwords.note': 'The password manager in your wallet',

    'addressBook.saved': 'Contacts',

    'sec.ordinals': 'Bitcoin NFTs',
    'ordinals.label': 'Ordiscan key',
    'ordinals.placeholder': 'Paste your key',
    'ordinals.note': 'Shows the NFTs on your Bitcoin address. Keys come from ordiscan.com.',

    'sec.tokenDiscovery': 'Finding coins',
    'etherscan.label': 'Etherscan key',
    'etherscan.placeholder': 'Paste your key',
    'etherscan.note': 'Finds coins that no common list knows. Keys come from etherscan.io.',

    'networks.manage': '{on} of {total} in use',

    'powerUser.label': 'Own node providers',
    'powerUser.note': 'Fields for your Alchemy and Helius keys.',

    'sec.rpcProviders': 'Node providers',
    'rpc.alchemyLabel': 'Alchemy key',
    'rpc.alchemyPlaceholder': 'Paste your key',
    'rpc.alchemyNote': 'Reaches {n} networks.',
    'rpc.heliusLabel': 'Helius key',
    'rpc.heliusPlaceholder': 'Paste your key',
    'rpc.heliusNote': 'Asked first for everything on Solana.',
    'rpc.customLabel': 'A node of your own',
    'rpc.customNote': 'Each network takes one address',
    'rpc.keysNote': 'Keys are stored sealed on this device.',

    'monero.lwsLabel': 'Light-wallet server',
    'monero.lwsNote':
      'Finds your payments with the private view key. Empty means <m>/mlws</m>, ZELVAR’s own.',
    'monero.nodeLabel': 'Node',
    'monero.nodeNote': 'Sends your payments. Its address has a port, usually <m>18081</m>.',
    'monero.heightLabel': 'Look from block',
    'monero.heightPlaceholder': 'From the beginning',
    'monero.heightNote': 'Earlier blocks are skipped, which is much faster.',
    'zcash.explorerLabel': 'Explorer',

    'sec.exportKeys': 'Private keys',

    'sec.about': 'About',
    'about.blurb': 'A wallet for one person. The keys are made on this device and stay here.',
    'about.fresh': 'No account, and no company with a second key.',
    'build.label': 'Version',
    'build.copyTitle': 'Copy the version',
    'build.copied': 'Version copied',
    'build.extension': 'Extension',

    'danger.remove': 'Remove from this device',
  },
  zh: {
    'title.settings': '设置',
    'title.themes': '主题',
    'title.layout': '布局',
    'title.networks': '网络',
    'title.reveal': '助记词',
    'title.danger': '移除钱包',

    'sec.display': '外观',
    'themes.label': '主题',
    'themes.classic': '经典',
    'layout.custom': '自定义',
    'shell.power': '切换到专业模式',
    'shell.simple': '切换到简洁模式',
    'hideZero.label': '隐藏余额为零的代币',
    'hideZero.note': '列表里只显示你有的代币。',
    'hideSpam.label': '隐藏来历不明的代币',
    'hideSpam.note': '陌生人会用毫无价值的代币作诱饵，这些代币会收起来。',

    'fastNet.label': '加快连接',
    'fastNet.note': '优先通过 ZELVAR 的中转访问网络。它能看到你的地址，看不到私钥。',

    'sec.privacy': '隐私',
    'privacyMode.label': '隐私模式',
    'privacyMode.note': '不再查询价格服务和区块浏览器，价格、走势和记录会留空。',

    'sec.security': '安全',
    'autoLock.label': '自动锁定',
    'autoLock.minute.one': '1 分钟',
    'autoLock.minute.other': '{n} 分钟',
    'autoLock.hour.one': '1 小时',
    'autoLock.hour.other': '{n} 小时',
    'autoLock.note': '这么久没有操作，钱包就会锁定。',
    'autoLock.noteExtension': '扩展的所有页面一起计时，关闭浏览器时也会锁定。',
    'stayUnlocked.label': '刷新后保持解锁',
    'stayUnlocked.note': '下次解锁起生效。密码加密保存在这个标签页里，锁定钱包或关闭标签页后就会清除。',
    'stayUnlocked.iosOff': '这个版本的 iOS 有已知漏洞，所以每次刷新都要输入密码。更新系统后即可解决。',
    'panic.label': '密码多次错误后移除',
    'panic.after': '{n} 次后',
    'panic.note': '钱包会从本设备移除，用助记词或备份文件可以恢复。',
    'security.reveal': '助记词',
    'security.approvals': '谁能动用你的代币',

    'sec.saved': '已保存',
    'passwords.label': 'Kovra',
    'passwords.note': '钱包里的密码管理器',

    'addressBook.saved': '联系人',

    'sec.ordinals': '比特币 NFT',
    'ordinals.label': 'Ordiscan 密钥',
    'ordinals.placeholder': '粘贴密钥',
    'ordinals.note': '显示你的 Bitcoin 地址上的 NFT。密钥在 ordiscan.com 获取。',

    'sec.tokenDiscovery': '发现代币',
    'etherscan.label': 'Etherscan 密钥',
    'etherscan.placeholder': '粘贴密钥',
    'etherscan.note': '找出常用列表里没有的代币。密钥在 etherscan.io 获取。',

    'networks.manage': '已启用 {on} 个，共 {total} 个',

    'powerUser.label': '使用自己的节点服务',
    'powerUser.note': '显示 Alchemy 和 Helius 密钥的输入框。',

    'sec.rpcProviders': '节点服务',
    'rpc.alchemyLabel': 'Alchemy 密钥',
    'rpc.alchemyPlaceholder': '粘贴密钥',
    'rpc.alchemyNote': '可用于 {n} 个网络。',
    'rpc.heliusLabel': 'Helius 密钥',
    'rpc.heliusPlaceholder': '粘贴密钥',
    'rpc.heliusNote': 'Solana 上的查询优先使用。',
    'rpc.customLabel': '自己的节点',
    'rpc.customNote': '每个网络可以填一个地址',
    'rpc.keysNote': '密钥加密保存在本设备上。',

    'monero.lwsLabel': '轻钱包服务器',
    'monero.lwsNote': '用私密查看密钥找到你收到的款项。留空则使用 ZELVAR 自己的 <m>/mlws</m>。',
    'monero.nodeLabel': '节点',
    'monero.nodeNote': '用来发出转账。地址要带端口，通常是 <m>18081</m>。',
    'monero.heightLabel': '起始区块',
    'monero.heightPlaceholder': '从头开始',
    'monero.heightNote': '跳过更早的区块，会快很多。',
    'zcash.explorerLabel': '区块浏览器',

    'sec.exportKeys': '私钥',

    'sec.about': '关于',
    'about.blurb': '一个人的钱包。密钥在这台设备上生成，也只留在这里。',
    'about.fresh': '没有账号，也没有哪家公司握着另一把钥匙。',
    'build.label': '版本',
    'build.copyTitle': '复制版本号',
    'build.copied': '已复制版本号',
    'build.extension': '扩展',

    'danger.remove': '从本设备移除',
  },
  ja: {
    'title.settings': '設定',
    'title.themes': 'テーマ',
    'title.layout': 'レイアウト',
    'title.networks': 'ネットワーク',
    'title.reveal': 'リカバリーフレーズ',
    'title.danger': 'ウォレットを削除',

    'sec.display': '見た目',
    'themes.label': 'テーマ',
    'themes.classic': 'クラシック',
    'layout.custom': '自分で作ったもの',
    'shell.power': 'プロモードに切り替え',
    'shell.simple': 'シンプルモードに切り替え',
    'hideZero.label': '残高ゼロのコインを隠す',
    'hideZero.note': '持っているコインだけを一覧に表示します。',
    'hideSpam.label': '見覚えのないコインを隠す',
    'hideSpam.note': '価値のないコインを餌として送りつける人がいます。それらはたたんでおきます。',

    'fastNet.label': '接続を速くする',
    'fastNet.note':
      '先にZELVARの中継を通してネットワークに接続します。アドレスは見えますが、鍵は見えません。',

    'sec.privacy': 'プライバシー',
    'privacyMode.label': 'プライバシーモード',
    'privacyMode.note':
      '価格サービスやエクスプローラーに問い合わせません。価格、チャート、履歴は空になります。',

    'sec.security': '安全',
    'autoLock.label': '自動ロック',
    'autoLock.minute.one': '1分',
    'autoLock.minute.other': '{n}分',
    'autoLock.hour.one': '1時間',
    'autoLock.hour.other': '{n}時間',
    'autoLock.note': 'この時間だけ操作がないと、ウォレットをロックします。',
    'autoLock.noteExtension': '拡張機能のすべてのページで共通です。ブラウザを閉じたときもロックします。',
    'stayUnlocked.label': '再読み込み後も開いたままにする',
    'stayUnlocked.note':
      '次のロック解除から有効です。パスワードは暗号化してこのタブに残し、ロックするかタブを閉じると消えます。',
    'stayUnlocked.iosOff':
      'このバージョンのiOSには既知の弱点があるため、再読み込みのたびにパスワードが必要です。システムを更新すると解消します。',
    'panic.label': 'パスワードの誤りが続いたら削除',
    'panic.after': '{n}回で',
    'panic.note':
      'ウォレットをこの端末から削除します。リカバリーフレーズかバックアップファイルで復元できます。',
    'security.reveal': 'リカバリーフレーズ',
    'security.approvals': 'コインの使用許可先',

    'sec.saved': '保存したもの',
    'passwords.label': 'Kovra',
    'passwords.note': 'ウォレットの中のパスワード管理',

    'addressBook.saved': '連絡先',

    'sec.ordinals': 'BitcoinのNFT',
    'ordinals.label': 'Ordiscanのキー',
    'ordinals.placeholder': 'キーを貼り付け',
    'ordinals.note': 'BitcoinアドレスにあるNFTを表示します。キーはordiscan.comで作れます。',

    'sec.tokenDiscovery': 'コインを見つける',
    'etherscan.label': 'Etherscanのキー',
    'etherscan.placeholder': 'キーを貼り付け',
    'etherscan.note': '一般的なリストにないコインも見つけます。キーはetherscan.ioで作れます。',

    'networks.manage': '{total}のうち{on}を使用中',

    'powerUser.label': '自分のノードサービスを使う',
    'powerUser.note': 'AlchemyとHeliusのキーを入れる欄を表示します。',

    'sec.rpcProviders': 'ノードサービス',
    'rpc.alchemyLabel': 'Alchemyのキー',
    'rpc.alchemyPlaceholder': 'キーを貼り付け',
    'rpc.alchemyNote': '{n}のネットワークで使えます。',
    'rpc.heliusLabel': 'Heliusのキー',
    'rpc.heliusPlaceholder': 'キーを貼り付け',
    'rpc.heliusNote': 'Solanaでは最初にここへ問い合わせます。',
    'rpc.customLabel': '自分のノード',
    'rpc.customNote': 'ネットワークごとに1つ指定できます',
    'rpc.keysNote': 'キーは暗号化してこの端末に保存します。',

    'monero.lwsLabel': 'ライトウォレットサーバー',
    'monero.lwsNote': '秘密の閲覧キーで入金を見つけます。空欄なら、ZELVARの<m>/mlws</m>を使います。',
    'monero.nodeLabel': 'ノード',
    'monero.nodeNote': '送金に使います。アドレスにはポートが必要で、ふつうは<m>18081</m>です。',
    'monero.heightLabel': '探し始めるブロック',
    'monero.heightPlaceholder': '最初から',
    'monero.heightNote': 'それより前のブロックを飛ばすので、ずっと速くなります。',
    'zcash.explorerLabel': 'エクスプローラー',

    'sec.exportKeys': '秘密鍵',

    'sec.about': 'このアプリについて',
    'about.blurb': '1人のためのウォレットです。鍵はこの端末で作られ、ここから出ません。',
    'about.fresh': 'アカウントはなく、合鍵を持つ会社もありません。',
    'build.label': 'バージョン',
    'build.copyTitle': 'バージョンをコピー',
    'build.copied': 'バージョンをコピーしました',
    'build.extension': '拡張機能',

    'danger.remove': 'この端末から削除',
  },
  ko: {
    'title.settings': '설정',
    'title.themes': '테마',
    'title.layout': '레이아웃',
    'title.networks': '네트워크',
    'title.reveal': '복구 문구',
    'title.danger': '지갑 삭제',

    'sec.display': '화면',
    'themes.label': '테마',
    'themes.classic': '클래식',
    'layout.custom': '직접 만든 레이아웃',
    'shell.power': '프로 모드로 전환',
    'shell.simple': '간편 모드로 전환',
    'hideZero.label': '잔액 없는 코인 숨기기',
    'hideZero.note': '가지고 있는 코인만 목록에 보여요.',
    'hideSpam.label': '모르는 코인 숨기기',
    'hideSpam.note': '가치 없는 코인을 미끼로 보내는 사람들이 있어요. 이런 코인은 접어 둬요.',

    'fastNet.label': '더 빠르게 연결',
    'fastNet.note': 'ZELVAR의 중계를 먼저 거쳐 네트워크에 연결해요. 주소는 보이지만 키는 보이지 않아요.',

    'sec.privacy': '프라이버시',
    'privacyMode.label': '프라이버시 모드',
    'privacyMode.note': '시세 서비스와 탐색기에 묻지 않아요. 가격, 차트, 내역은 비어 있어요.',

    'sec.security': '안전',
    'autoLock.label': '자동 잠금',
    'autoLock.minute.one': '1분',
    'autoLock.minute.other': '{n}분',
    'autoLock.hour.one': '1시간',
    'autoLock.hour.other': '{n}시간',
    'autoLock.note': '이만큼 손대지 않으면 지갑이 잠겨요.',
    'autoLock.noteExtension': '확장 프로그램의 모든 페이지에 함께 적용돼요. 브라우저를 닫아도 잠겨요.',
    'stayUnlocked.label': '새로고침해도 열어 두기',
    'stayUnlocked.note':
      '다음에 잠금을 풀 때부터예요. 비밀번호를 암호화해 이 탭에 두고, 잠그거나 탭을 닫으면 지워요.',
    'stayUnlocked.iosOff':
      '이 iOS 버전에는 알려진 약점이 있어서 새로고침할 때마다 비밀번호를 물어봐요. 시스템을 업데이트하면 해결돼요.',
    'panic.label': '비밀번호를 계속 틀리면 삭제',
    'panic.after': '{n}번 틀리면',
    'panic.note': '지갑이 이 기기에서 삭제돼요. 복구 문구나 백업 파일로 되찾을 수 있어요.',
    'security.reveal': '복구 문구',
    'security.approvals': '내 코인을 쓸 수 있는 곳',

    'sec.saved': '저장한 것',
    'passwords.label': 'Kovra',
    'passwords.note': '지갑 안의 비밀번호 관리',

    'addressBook.saved': '연락처',

    'sec.ordinals': 'Bitcoin NFT',
    'ordinals.label': 'Ordiscan 키',
    'ordinals.placeholder': '키 붙여넣기',
    'ordinals.note': '내 Bitcoin 주소의 NFT를 보여 줘요. 키는 ordiscan.com에서 받을 수 있어요.',

    'sec.tokenDiscovery': '코인 찾기',
    'etherscan.label': 'Etherscan 키',
    'etherscan.placeholder': '키 붙여넣기',
    'etherscan.note': '일반 목록에 없는 코인도 찾아요. 키는 etherscan.io에서 받을 수 있어요.',

    'networks.manage': '{total}개 중 {on}개 사용 중',

    'powerUser.label': '내 노드 서비스 사용',
    'powerUser.note': 'Alchemy와 Helius 키를 넣는 칸이 나타나요.',

    'sec.rpcProviders': '노드 서비스',
    'rpc.alchemyLabel': 'Alchemy 키',
    'rpc.alchemyPlaceholder': '키 붙여넣기',
    'rpc.alchemyNote': '네트워크 {n}개에서 쓸 수 있어요.',
    'rpc.heliusLabel': 'Helius 키',
    'rpc.heliusPlaceholder': '키 붙여넣기',
    'rpc.heliusNote': 'Solana에서는 여기에 먼저 물어봐요.',
    'rpc.customLabel': '내 노드',
    'rpc.customNote': '네트워크마다 주소 하나를 넣을 수 있어요',
    'rpc.keysNote': '키는 암호화해서 이 기기에 저장해요.',

    'monero.lwsLabel': '라이트 지갑 서버',
    'monero.lwsNote': '비공개 보기 키로 받은 돈을 찾아요. 비워 두면 ZELVAR의 <m>/mlws</m> 서버를 써요.',
    'monero.nodeLabel': '노드',
    'monero.nodeNote': '돈을 보낼 때 써요. 주소에 포트가 있어야 하고, 보통 <m>18081</m>이에요.',
    'monero.heightLabel': '찾기 시작할 블록',
    'monero.heightPlaceholder': '처음부터',
    'monero.heightNote': '이전 블록을 건너뛰어서 훨씬 빨라요.',
    'zcash.explorerLabel': '탐색기',

    'sec.exportKeys': '개인 키',

    'sec.about': '앱 정보',
    'about.blurb': '한 사람을 위한 지갑이에요. 키는 이 기기에서 만들어지고 여기에만 있어요.',
    'about.fresh': '계정도 없고, 여분의 키를 가진 회사도 없어요.',
    'build.label': '버전',
    'build.copyTitle': '버전 복사',
    'build.copied': '버전을 복사했어요',
    'build.extension': '확장 프로그램',

    'danger.remove': '이 기기에서 삭제',
  },
})
