import { afterEach, expect, test } from 'vitest'
import { cachePassword, getCachedPassword } from './passwordCache'

afterEach(() => localStorage.removeItem('pdfjs.password'))

test('a cached password goes before the stored list and never into storage', () => {
  localStorage.setItem('pdfjs.password', JSON.stringify([null, { url: '/a.pdf', password: 'old' }]))
  expect(getCachedPassword('/a.pdf')).toBe('old')
  cachePassword({ url: '/a.pdf', password: 'sesame' })
  expect([getCachedPassword('/a.pdf'), getCachedPassword('/a.pdf?2')]).toEqual(['sesame', ''])
  expect(JSON.stringify([localStorage, sessionStorage])).not.toContain('sesame')
})

test.each(['{', '{"url":"/b.pdf"}'])('the stored list %s counts as empty', (text) => {
  localStorage.setItem('pdfjs.password', text)
  expect(getCachedPassword('/b.pdf')).toBe('')
})
