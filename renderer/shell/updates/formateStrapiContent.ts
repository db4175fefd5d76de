import DOMPurify from 'dompurify'
import { marked } from 'marked'

export interface ReleaseNotes {
  /** Empty when the notes name none. */
  version: string
  /** Clean: safe to insert into the page. */
  html: string
}

const FRONT_MATTER = /---\nversion:[ \t]*([\d.]+)\ndate:[ \t]*\d{4}-\d{1,2}-\d{1,2}\n---/
const LINK = /\[.*?\]\(.*?\)/g

/** Text and its structure only. A followed link or a sent form would take the client's window away. */
const ALLOWED_TAGS =
  'h1 h2 h3 h4 h5 h6 p br hr ul ol li b i strong em del code pre blockquote table thead tbody tr th td'

export function formateStrapiContent(content: string): ReleaseNotes {
  const markdown = content.replace(FRONT_MATTER, '').replace(LINK, '')
  const html = marked.parse(markdown, { async: false })
  return {
    version: FRONT_MATTER.exec(content)?.[1] ?? '',
    html: DOMPurify.sanitize(html, { ALLOWED_TAGS: ALLOWED_TAGS.split(' '), ALLOWED_ATTR: ['start'] }).trim(),
  }
}
