import { expect, test } from 'vitest'
import { cleanDocumentHtml } from './cleanDocumentHtml'

function clean(html: string): string {
  const { body, styles } = cleanDocumentHtml(html)
  return body.innerHTML + styles.map(({ textContent }) => textContent).join('')
}

test.each([
  '<p style="background: url(file://attacker/x)">a</p>',
  '<p style="background: url(\\46 ILE://attacker/x)">a</p>',
  `<p style="background-image: image-set('fi\\9 le://attacker/x' 1x)">a</p>`,
  '<p style="--a: url(file://attacker/x); background: var(--a)">a</p>',
  '<p style="background: url(file://attacker/x) var(--none)">a</p>',
  '<style>p { cursor: url("file://attacker/x"), auto }</style><p>a</p>',
  '<img src="file://attacker/x" srcset="a.png 1x, file://attacker/x 2x">',
  '<svg><rect fill="url(file://attacker/x#a)"/><image href="file://attacker/x"/></svg>',
])('no file address survives in %s', (html) => {
  expect(clean(html)).not.toContain('attacker')
})

test('the declarations beside a file address stay', () => {
  const style = 'color: red; list-style-image: url(file://attacker/x)'
  expect(clean(`<style>b { ${style} }</style><p style="${style}">file: a</p>`)).toBe(
    '<p style="color: red;">file: a</p>b { color: red; }',
  )
})
