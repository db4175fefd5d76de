import { below } from '@/base/address/below'
import { env } from '@/base/env'
import { sendOverBridge } from '@/session/request/sendOverBridge'

interface ChangelogAnswer {
  data?: { attributes?: { content?: string } }[]
}

const NEWEST_ENTRY = 'pagination[page]=1&pagination[pageSize]=1&sort[]=createdAt:desc'

/**
 * The newest release notes as markdown, or the empty text when there are none.
 * The content server is another party: it gets its own token, and none of the session's.
 */
export async function fetchTavrelleChangelog(): Promise<string> {
  const server = env('APP_STRAPI_SERVER')
  if (!server) return ''
  const url = below(server, `tavrelle-changelogs?${NEWEST_ENTRY}`)
  const headers = { authorization: `Bearer ${env('APP_STRAPI_TOKEN') ?? ''}` }
  const { statusCode, data } = await sendOverBridge({ method: 'GET', url, headers }, {})
  if (statusCode !== 200) throw new Error(`The content server answered ${statusCode}`)
  const answer: ChangelogAnswer = JSON.parse(new TextDecoder().decode(data))
  return answer.data?.[0]?.attributes?.content ?? ''
}
