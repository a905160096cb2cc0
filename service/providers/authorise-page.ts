/*
 * Builds the page that asks for consent in a company's place, and the closing page that tells the
 * outcome. Both go through one frame that adds the company's mark, title and colour. The form
 * carries the key, the scan flag and the pass back to the address it came from, and the script
 * puts the body of the reply in place of the form.
 */
import { providerLabels, type ProviderName } from '@/core/protocol/providers'
import { escapeHtml, htmlPage } from '../wire/html'
import type { WebReply } from '../wire/web'

/**
 * The Record type asks for a colour as soon as a provider is added.
 */
const colors: Readonly<Record<ProviderName, string>> = { weixin: '#07c160', qq: '#1a8cff', apple: '#1d1d1f', huawei: '#c7000b' }

/**
 * The variable --color isn't set here: page puts a :root rule with the provider's colour before
 * this text, so one style serves all providers.
 */
const style = `
  body { display: flex; flex-direction: column; align-items: center; box-sizing: border-box; min-height: 100vh; margin: 0; padding: 12vh 24px 24px; color: #1d1d1f; background: #fff; font: 16px/1.6 system-ui, sans-serif; text-align: center; }
  b { display: flex; align-items: center; justify-content: center; width: 72px; height: 72px; border-radius: 18px; color: #fff; background: var(--color); font-size: 30px; }
  h1 { margin: 20px 0 4px; font-size: 20px; }
  p { max-width: 20em; margin: 0 0 24px; color: #6b6b70; font-size: 14px; }
  form { display: grid; gap: 12px; width: 100%; max-width: 320px; }
  input, button { box-sizing: border-box; width: 100%; min-height: 48px; padding: 0 16px; border: 1px solid #d5d5da; border-radius: 12px; background: #fff; color: inherit; font: inherit; }
  input:focus { border-color: var(--color); outline: 0; }
  button { border: 0; color: #6b6b70; }
  button[value=allow] { color: #fff; background: var(--color); }
`

/** Answers without leaving the page: a step inside the app's frame would count when its user goes back. */
const script = `
  document.forms[0].onsubmit = async (event) => {
    event.preventDefault()
    const body = new URLSearchParams(new FormData(event.target))
    body.set('answer', event.submitter.value)
    try {
      const reply = await fetch(location.href, { method: 'POST', body })
      document.body.innerHTML = new DOMParser().parseFromString(await reply.text(), 'text/html').body.innerHTML
    } catch {
      document.querySelector('p').textContent = '网络未连接，请重试。'
    }
  }
`

/** Asks in a company's place which of its accounts the user has, and whether the app may know. */
export function authorisePage(provider: ProviderName, key: string, scan: boolean, pass: string): WebReply {
  const label = providerLabels[provider]
  // The flag scan becomes "1" or "", and the reader of the form takes "" as false. Refusing needs
  // no account, hence formnovalidate on that button. FormData of the form alone leaves out the
  // pressed button, so the script adds its value as the answer.
  return page(provider, `${label}授权`, `
    <p>这里没有接入${label}，由本页代替。换设备时填同一个账号，就是同一个人。</p>
    <form method="post">
      <input type="hidden" name="key" value="${escapeHtml(key)}"><input type="hidden" name="scan" value="${scan ? 1 : ''}">
      <input type="hidden" name="pass" value="${pass}">
      <input name="account" aria-label="${label}账号" placeholder="${label}账号，可任意填写" maxlength="16" required autocomplete="off">
      <button name="answer" value="allow">同意</button>
      <button name="answer" value="refuse" formnovalidate>拒绝</button>
    </form>
    <script>${script}</script>`)
}

/** The last page of a web authorisation; the app closes it. */
export function outcomePage(provider: ProviderName, text: string): WebReply {
  return page(provider, text, '<p>请返回应用。</p>')
}

/**
 * Title and body go into the markup as they stand, so callers must escape what comes from a
 * request, as authorisePage does with the key.
 */
function page(provider: ProviderName, title: string, body: string): WebReply {
  // One character of the label fills the square, for qq the first two.
  const mark = providerLabels[provider].slice(0, provider === 'qq' ? 2 : 1)
  return htmlPage(title, `<b>${mark}</b><h1>${title}</h1>${body}`, `:root { --color: ${colors[provider]}; }${style}`)
}
