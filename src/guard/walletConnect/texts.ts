/*
 * Holds the wording for connecting sites and for WalletConnect's warnings and failures, under the
 * same keys in English, Chinese, Japanese and Korean. `defineDictionary` turns it into `t`, for
 * code outside components, and a hook exported as `useConnectT`. `walletConnect.ts` puts the
 * finished sentence from `t` into the store's `error`, not the key, so a message already shown
 * keeps the language it was made in. The tests look for parts of the English sentences, such as
 * "known scam" and "doesn’t offer", so rewording those breaks them.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/**
 * Placeholders in braces must keep their names in each language. `{reason}` follows a finished
 * sentence, so it has to be a whole sentence itself: with the name Shop it reads "ZELVAR refused a
 * request from Shop. The app sent a malformed 'from' address." The site hears that same reason in
 * its error, as the tests show. `wc.impersonationElsewhere` is the variant without `{actual}`, for
 * when no address can be named. The bold word in `connect.handedOff` repeats `shared.connect`, so
 * change the two together. The `<b>` tags need a renderer that understands them; as plain text
 * they would show.
 */
export const { t, useT: useConnectT } = defineDictionary({
  en: {
    'connect.intro':
      'On the site, choose <b>WalletConnect</b>. Then scan its QR code, or copy its link and paste it here.',
    'connect.link': 'The site’s link',
    'act.paste': 'Paste',
    'connect.scan': 'Scan a QR code',
    'connect.notWcLink': 'What you copied isn’t a WalletConnect link. Those begin with “wc:”.',
    'connect.clipboardFailed': 'The clipboard can’t be read. Paste the link into the field yourself.',
    'connect.starting': 'Starting…',
    'connect.pasteAndConnect': 'Paste and connect',
    'connect.handedOff':
      'A site sent you here with this link. Press <b>Connect</b> only if you just asked it to.',
    'connect.connectedApps': 'Connected sites',
    'connect.none': 'No sites are connected yet.',
    'connect.as': 'As {accounts}',
    'shared.connect': 'Connect',
    'shared.connecting': 'Connecting…',
    'wc.scam': 'WalletConnect’s Verify service lists this site as a known scam. Don’t connect.',
    'wc.impersonation':
      'This site claims to be {claimed}, but the connection comes from {actual}. That is how impersonators behave.',
    'wc.impersonationElsewhere':
      'This site claims to be {claimed}, but the connection comes from somewhere else. That is how impersonators behave.',
    'wc.approvedBefore':
      'You approved this request before, and it may have gone through. Check your activity first: approving it again can pay twice.',
    'wc.signer.noAccount': "This app's session doesn't include an account for that network.",
    'wc.signer.malformed': "The app sent a malformed 'from' address.",
    'wc.signer.other': 'The app asked to sign as {signer}, but this session is connected to {account}.',
    'wc.signer.gone':
      "The account this app is connected to isn't in this wallet any more. Disconnect it and reconnect.",
    'wc.signer.network': "ZELVAR doesn't sign for that network.",
    'wc.err.unavailable': 'WalletConnect isn’t available in this version of ZELVAR.',
    'wc.err.start': 'WalletConnect didn’t start. Check your connection.',
    'wc.err.otherTab': 'WalletConnect now runs in another tab. Requests of your sites appear there.',
    'wc.err.pairing':
      'That link didn’t connect. It may be used up or too old, or WalletConnect doesn’t answer. Get a new one from the site.',
    'wc.err.connect': 'The site wasn’t connected. Get a new link from it and try again.',
    'wc.err.unsupported':
      'The site wasn’t connected: it needs a network or a kind of request that this wallet doesn’t offer.',
    'wc.err.disconnect':
      'WalletConnect doesn’t answer, so the site is still connected. It can sign nothing without you.',
    'wc.err.refusedScam': 'The site wasn’t connected: WalletConnect’s Verify service lists it as a scam.',
    'wc.err.refusedRequestScam':
      'ZELVAR refused a request from {name}: WalletConnect’s Verify service lists the site as a scam.',
    'wc.err.refusedRequest': 'ZELVAR refused a request from {name}. {reason}',
  },
  zh: {
    'connect.intro': '在网站上选择 <b>WalletConnect</b>，然后扫码，或者复制链接粘贴到这里。',
    'connect.link': '网站的链接',
    'act.paste': '粘贴',
    'connect.scan': '扫码',
    'connect.notWcLink': '复制的内容不是 WalletConnect 链接。这种链接以“wc:”开头。',
    'connect.clipboardFailed': '无法读取剪贴板，手动把链接粘贴到输入框。',
    'connect.starting': '正在启动…',
    'connect.pasteAndConnect': '粘贴并连接',
    'connect.handedOff': '一个网站用这个链接把你带到了这里。如果确实是你刚才发起的，再点<b>连接</b>。',
    'connect.connectedApps': '已连接的网站',
    'connect.none': '还没有连接任何网站。',
    'connect.as': '账户：{accounts}',
    'shared.connect': '连接',
    'shared.connecting': '正在连接…',
    'wc.scam': 'WalletConnect 的验证服务把这个网站列为已知骗局，不要连接。',
    'wc.impersonation': '这个网站自称是 {claimed}，但连接来自 {actual}。冒充的网站就是这样。',
    'wc.impersonationElsewhere': '这个网站自称是 {claimed}，但连接来自别处。冒充的网站就是这样。',
    'wc.approvedBefore': '你之前同意过这个请求，它可能已经完成。先查看记录，再次同意可能会重复付款。',
    'wc.signer.noAccount': '这个网站的连接里没有该网络的账户。',
    'wc.signer.malformed': '网站发来的“from”地址格式不对。',
    'wc.signer.other': '网站要求用 {signer} 签名，但连接的是 {account}。',
    'wc.signer.gone': '这个网站连接的账户已不在钱包里。先断开，再重新连接。',
    'wc.signer.network': 'ZELVAR 不为该网络签名。',
    'wc.err.unavailable': '这个版本的 ZELVAR 无法使用 WalletConnect。',
    'wc.err.start': 'WalletConnect 没能启动，检查一下网络。',
    'wc.err.otherTab': 'WalletConnect 已转到另一个标签页，网站的请求会显示在那里。',
    'wc.err.pairing':
      '这个链接没能连接。它可能已用过或已过期，也可能是 WalletConnect 没有响应。回网站获取新链接。',
    'wc.err.connect': '没有连接上这个网站。获取新链接后再试一次。',
    'wc.err.unsupported': '没有连接：这个网站需要的网络或请求类型，这个钱包不支持。',
    'wc.err.disconnect': 'WalletConnect 没有响应，网站仍处于连接状态。没有你的同意，它无法签名。',
    'wc.err.refusedScam': '没有连接：WalletConnect 的验证服务把这个网站列为骗局。',
    'wc.err.refusedRequestScam': '已拒绝 {name} 的请求：WalletConnect 的验证服务把这个网站列为骗局。',
    'wc.err.refusedRequest': '已拒绝 {name} 的请求。{reason}',
  },
  ja: {
    'connect.intro':
      'サイトで<b>WalletConnect</b>を選び、QRコードを読み取るか、リンクをコピーしてここに貼り付けます。',
    'connect.link': 'サイトのリンク',
    'act.paste': '貼り付け',
    'connect.scan': 'QRコードを読み取る',
    'connect.notWcLink': 'コピーした内容はWalletConnectのリンクではありません。リンクは「wc:」で始まります。',
    'connect.clipboardFailed': 'クリップボードを読み取れません。リンクを入力欄に直接貼り付けてください。',
    'connect.starting': '準備中…',
    'connect.pasteAndConnect': '貼り付けて接続',
    'connect.handedOff':
      'サイトからこのリンクが渡されました。たった今、自分で操作した場合だけ、<b>接続</b>を押してください。',
    'connect.connectedApps': '接続中のサイト',
    'connect.none': '接続中のサイトはまだありません。',
    'connect.as': 'アカウント：{accounts}',
    'shared.connect': '接続',
    'shared.connecting': '接続中…',
    'wc.scam': 'WalletConnectの検証サービスは、このサイトを詐欺として登録しています。接続しないでください。',
    'wc.impersonation':
      'このサイトは{claimed}を名乗っていますが、接続元は{actual}です。なりすましによくある手口です。',
    'wc.impersonationElsewhere':
      'このサイトは{claimed}を名乗っていますが、接続元は別の場所です。なりすましによくある手口です。',
    'wc.approvedBefore':
      'このリクエストは承認済みで、すでに実行された可能性があります。もう一度承認すると二重に支払うおそれがあるため、先に履歴を確認してください。',
    'wc.signer.noAccount': 'このサイトとの接続には、そのネットワークのアカウントがありません。',
    'wc.signer.malformed': 'サイトが送った「from」アドレスの形式が正しくありません。',
    'wc.signer.other': 'サイトは{signer}での署名を求めましたが、接続しているのは{account}です。',
    'wc.signer.gone':
      'このサイトが接続しているアカウントは、もうこのウォレットにありません。接続を解除して、接続し直してください。',
    'wc.signer.network': 'ZELVARは、そのネットワークでは署名しません。',
    'wc.err.unavailable': 'このバージョンのZELVARでは、WalletConnectを使えません。',
    'wc.err.start': 'WalletConnectを開始できませんでした。通信環境を確認してください。',
    'wc.err.otherTab':
      'WalletConnectは別のタブで動いています。サイトからのリクエストは、そちらに表示されます。',
    'wc.err.pairing':
      'このリンクでは接続できませんでした。使用済みか期限切れ、またはWalletConnectから応答がありません。サイトで新しいリンクを取得してください。',
    'wc.err.connect': 'サイトに接続できませんでした。新しいリンクを取得して、もう一度試してください。',
    'wc.err.unsupported':
      '接続しませんでした。このサイトに必要なネットワークかリクエストの種類に、このウォレットは対応していません。',
    'wc.err.disconnect':
      'WalletConnectから応答がなく、サイトは接続されたままです。承認しないかぎり、署名されることはありません。',
    'wc.err.refusedScam':
      '接続しませんでした。WalletConnectの検証サービスが、詐欺として登録しているサイトです。',
    'wc.err.refusedRequestScam':
      '{name}からのリクエストを拒否しました。WalletConnectの検証サービスが、詐欺として登録しているサイトです。',
    'wc.err.refusedRequest': '{name}からのリクエストを拒否しました。{reason}',
  },
  ko: {
    'connect.intro':
      '사이트에서 <b>WalletConnect</b>를 고른 다음, QR을 스캔하거나 링크를 복사해 여기에 붙여 넣어요.',
    'connect.link': '사이트 링크',
    'act.paste': '붙여넣기',
    'connect.scan': 'QR 스캔',
    'connect.notWcLink': '복사한 내용은 WalletConnect 링크가 아니에요. 링크는 “wc:”로 시작해요.',
    'connect.clipboardFailed': '클립보드를 읽지 못했어요. 입력란에 링크를 직접 붙여 넣어 주세요.',
    'connect.starting': '준비 중…',
    'connect.pasteAndConnect': '붙여 넣고 연결',
    'connect.handedOff':
      '사이트에서 이 링크를 보냈어요. 방금 직접 요청한 경우에만 <b>연결</b>을 눌러 주세요.',
    'connect.connectedApps': '연결된 사이트',
    'connect.none': '아직 연결된 사이트가 없어요.',
    'connect.as': '계정: {accounts}',
    'shared.connect': '연결',
    'shared.connecting': '연결 중…',
    'wc.scam': 'WalletConnect 검증 서비스에 사기로 등록된 사이트예요. 연결하지 마세요.',
    'wc.impersonation':
      '이 사이트가 밝힌 주소는 {claimed}인데, 연결은 {actual}에서 왔어요. 사칭 사이트가 쓰는 수법이에요.',
    'wc.impersonationElsewhere':
      '이 사이트가 밝힌 주소는 {claimed}인데, 연결은 다른 곳에서 왔어요. 사칭 사이트가 쓰는 수법이에요.',
    'wc.approvedBefore':
      '이미 승인한 요청이라 처리됐을 수도 있어요. 다시 승인하면 돈이 두 번 나갈 수 있으니 내역을 먼저 확인해 주세요.',
    'wc.signer.noAccount': '이 사이트 연결에는 그 네트워크의 계정이 없어요.',
    'wc.signer.malformed': '사이트가 보낸 “from” 주소의 형식이 맞지 않아요.',
    'wc.signer.other': '사이트가 {signer}의 서명을 요청했지만, 연결된 계정은 {account} 계정이에요.',
    'wc.signer.gone': '이 사이트에 연결된 계정은 이제 이 지갑에 없어요. 연결을 끊고 다시 연결해 주세요.',
    'wc.signer.network': 'ZELVAR는 그 네트워크에서 서명하지 않아요.',
    'wc.err.unavailable': '이 버전의 ZELVAR에서는 WalletConnect를 쓸 수 없어요.',
    'wc.err.start': 'WalletConnect를 시작하지 못했어요. 인터넷 연결을 확인해 주세요.',
    'wc.err.otherTab': 'WalletConnect가 다른 탭에서 실행 중이에요. 사이트의 요청은 그 탭에 나와요.',
    'wc.err.pairing':
      '이 링크로 연결하지 못했어요. 이미 썼거나 만료됐거나, WalletConnect에서 응답이 없어요. 사이트에서 새 링크를 받아 주세요.',
    'wc.err.connect': '사이트에 연결하지 못했어요. 새 링크를 받아 다시 시도해 주세요.',
    'wc.err.unsupported':
      '연결하지 않았어요. 이 사이트에 필요한 네트워크나 요청 종류를 이 지갑이 지원하지 않아요.',
    'wc.err.disconnect':
      'WalletConnect에서 응답이 없어 사이트가 아직 연결돼 있어요. 승인하지 않으면 아무것도 서명되지 않아요.',
    'wc.err.refusedScam': '연결하지 않았어요. WalletConnect 검증 서비스에 사기로 등록된 사이트예요.',
    'wc.err.refusedRequestScam':
      '{name}의 요청을 거절했어요. WalletConnect 검증 서비스에 사기로 등록된 사이트예요.',
    'wc.err.refusedRequest': '{name}의 요청을 거절했어요. {reason}',
  },
})
