import type { MessageBoxOptions } from 'electron'
import { BrowserWindow } from './BrowserWindow'

const STYLE = `
  body { margin: 0; height: 100vh; box-sizing: border-box; padding: 24px; border: 1px solid #c0c4cc;
    display: flex; flex-direction: column; font: 14px system-ui, sans-serif; color: #303133 }
  h1 { margin: 0; font-size: 16px }
  p { flex: 1 }
  div { text-align: right }
  button { min-width: 72px; margin-left: 12px; padding: 6px }`

/** Electron's `dialog.showMessageBox`, as a small window. Closing it gives the answer `cancelId`. */
export function showMessageBox(
  ...args: [MessageBoxOptions] | [BrowserWindow, MessageBoxOptions]
): Promise<{ response: number }> {
  const { title = '', message, buttons = ['OK'], cancelId = 0 } = args.length === 1 ? args[0] : args[1]
  // a button answers by going to an address that ends in its number
  const button = (label: string, index: number) =>
    `<button autofocus onclick="location = 'http://answer.invalid/${index}'">${escapeHtml(label)}</button>`
  const html = `<!doctype html><title>${escapeHtml(title)}</title><style>${STYLE}</style>
    <h1>${escapeHtml(title)}</h1><p>${escapeHtml(message)}</p><div>${buttons.map(button).join('')}</div>`

  const box = new BrowserWindow({ width: 420, height: 170 })
  return new Promise((resolve, reject) => {
    box.on('closed', () => resolve({ response: cancelId }))
    box.webContents.on('will-navigate', (event: { url: string; preventDefault(): void }) => {
      event.preventDefault()
      resolve({ response: Number(new URL(event.url).pathname.slice(1)) })
      box.destroy()
    })
    box.loadURL(`data:text/html;charset=utf-8,${encodeURIComponent(html)}`).catch(reject)
  })
}

function escapeHtml(text: string): string {
  return text.replace(/[&<]/g, (character) => `&#${character.charCodeAt(0)};`)
}
