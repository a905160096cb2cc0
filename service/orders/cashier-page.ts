/*
 * Renders one payment as a page that either asks or tells the outcome. The form posts answer=pay
 * or answer=refuse to the page's own address; the script sends the same post by fetch, swaps the
 * reply's body in and passes its data-word to the parent window. The reply therefore has to be a
 * page of this same shape, with a main element that carries the word.
 */
import type { CashierWord, PayCompany } from '@/core/protocol/shop'
import { yuan } from '../purse/money'
import { escapeHtml, htmlPage } from '../wire/html'
import type { WebReply } from '../wire/web'
import type { CashierPayment } from './cashier'

const companies: Readonly<Record<PayCompany, { name: string; color: string }>> = {
  wechat: { name: '微信支付', color: '#07c160' },
  ali: { name: '支付宝', color: '#1677ff' },
}

/**
 * The colour comes from the :root rule that cashierPage puts in front, so one sheet serves both
 * methods.
 */
const style = `
  body { display: flex; flex-direction: column; align-items: center; box-sizing: border-box; min-height: 100vh; margin: 0; padding: 10vh 24px 24px; color: #1d1d1f; background: #fff; font: 16px/1.6 system-ui, sans-serif; text-align: center; }
  h1 { margin: 0 0 24px; color: var(--color); font-size: 18px; }
  strong { font-size: 40px; line-height: 1.2; font-variant-numeric: tabular-nums; }
  p { max-width: 20em; margin: 8px auto 32px; color: #6b6b70; font-size: 14px; overflow-wrap: anywhere; }
  form { display: grid; gap: 12px; width: 100%; max-width: 320px; }
  button { min-height: 48px; border: 0; border-radius: 12px; background: none; color: #6b6b70; font: inherit; }
  button[value=pay] { color: #fff; background: var(--color); }
  button:disabled { opacity: 0.5; }
`

/** The app hears what came of it, and closes the page; on another phone the page tells its user itself. */
const script = `
  const form = document.forms[0]
  const tell = () => document.body.dataset.word && parent.postMessage({ cashier: document.body.dataset.word }, '*')
  if (form) form.onsubmit = async (event) => {
    event.preventDefault()
    const buttons = [...form.querySelectorAll('button')]
    for (const button of buttons) button.disabled = true
    try {
      const reply = await fetch(location.href, { method: 'POST', body: new URLSearchParams({ answer: event.submitter.value }) })
      const next = new DOMParser().parseFromString(await reply.text(), 'text/html').body
      document.body.dataset.word = next.querySelector('main').dataset.word
      document.body.replaceChildren(...next.childNodes)
      tell()
    } catch {
      document.querySelector('p').textContent = '网络未连接，请重试。'
      for (const button of buttons) button.disabled = false
    }
  }
`

/**
 * The entry for open shows only after the deadline, because until then the form is there instead;
 * Cashier.answer leaves a late payment open. To the payer, paid and heard are the same.
 */
const outcomes: Readonly<Record<CashierPayment['state'], { text: string; word: CashierWord['cashier'] | '' }>> = {
  open: { text: '订单已过期，请返回重新下单。', word: 'refused' },
  refused: { text: '已取消支付，请返回应用。', word: 'refused' },
  paid: { text: '支付成功，请返回应用。', word: 'paid' },
  heard: { text: '支付成功，请返回应用。', word: 'paid' },
}

/** Asks in a payment company's place whether its user pays; afterwards it says what came of it. */
export function cashierPage({ method, amount, title, state, until }: CashierPayment, now: number): WebReply {
  const { name, color } = companies[method]
  const { text, word } = outcomes[state]
  // Same bound as in Cashier.answer: with until at 1000, the page still asks at 999 and no longer
  // at 1000.
  const asks = state === 'open' && now < until
  const form = `
    <form method="post">
      <button name="answer" value="pay">确认支付</button>
      <button name="answer" value="refuse">取消支付</button>
    </form>`
  // The word stays empty while the page asks, so tell() posts nothing. The title is escaped
  // because it comes with the payment, unlike the fixed texts around it. The script has to follow
  // main, since it looks for the form as soon as it runs.
  return htmlPage(name, `
    <main data-word="${asks ? '' : word}">
      <h1>${name}</h1>
      <strong>¥${yuan(amount).toFixed(2)}</strong>
      <p>${escapeHtml(title)}<br>${asks ? `这里没有接入${name}，由本页代替，不会真的扣款。` : text}</p>
      ${asks ? form : ''}
    </main>
    <script>${script}</script>`, `:root { --color: ${color}; }main { width: 100%; max-width: 320px; }${style}`)
}
