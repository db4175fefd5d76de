import type { CompareInfo } from '@/session/protocol/CompareInfo'

/**
 * Whether a comparison that lists no difference may have left some out by its options, which not everybody who opens it
 * has chosen: a share's visitor has not. Where nothing at all differs, the similarity is 100 %.
 */
export function mayHaveIgnored({ config = {}, similarity }: Pick<CompareInfo, 'config' | 'similarity'>): boolean {
  const ignoresKinds = Object.entries(config).some(([option, value]) => option.startsWith('ignore_') && value === true)
  return ignoresKinds && similarity !== 100
}
