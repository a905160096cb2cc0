import { expect, it } from 'vitest'
import { justifyHtml } from './justify-html'

it.each([
  ['  ', ''],
  ['abc', '<p style="text-align:justify;">abc</p>'],
  ['<span>甲</span><pre>乙</pre>', '<p style="text-align:justify;"><span>甲</span><pre>乙</pre></p>'],
  ['<p>甲</p><LI class="x">乙</LI>', '<p style="text-align:justify;">甲</p><LI class="x" style="text-align:justify;">乙</LI>'],
  ['<p style="color:red">甲</p>', '<p style="color:red;text-align:justify;">甲</p>'],
  ['<p style="">甲</p>', '<p style="text-align:justify;">甲</p>'],
  ['<div style="TEXT-ALIGN : center">甲</div>', '<div style="TEXT-ALIGN : center">甲</div>'],
  // The old quotes would end the new attribute, and what follows them would become attributes.
  [`<p style='font-family:"a" onclick="b"'>甲</p>`, '<p style="font-family:&quot;a&quot; onclick=&quot;b&quot;;text-align:justify;">甲</p>'],
])('aligns the blocks of %s', (html, aligned) => {
  expect(justifyHtml(html)).toBe(aligned)
})
