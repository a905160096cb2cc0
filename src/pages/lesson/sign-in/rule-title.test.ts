/*
 * Checks that a leading block goes only when its bare text equals the title, whatever tags or
 * spaces it has.
 */
import { expect, it } from 'vitest'
import { stripLeadingRuleTitle } from './rule-title'

it.each([
  ['<p>签到规则</p><br><p>每天一次</p>', '<p>每天一次</p>'],
  [' <br/><H2 class="a"><b>签到&nbsp;规则 </b></H2>\n每天一次', '每天一次'],
  ['<p>积分规则</p><p>每天一次</p>', '<p>积分规则</p><p>每天一次</p>'],
  ['签到规则<p>每天一次</p>', '签到规则<p>每天一次</p>'],
  ['', ''],
])('%j is shown as %j', (html, shown) => {
  expect(stripLeadingRuleTitle(html, '签到规则')).toBe(shown)
})
