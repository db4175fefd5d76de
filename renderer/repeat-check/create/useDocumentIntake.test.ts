import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { notification } from '@/base/notices/notification'
import { store } from '@/store/store'
import { buildSimilarityUploadForm } from './buildSimilarityUploadForm'
import { computeFileHash } from './computeFileHash'
import { initialProjectForm } from './ProjectForm'
import { useDocumentIntake } from './useDocumentIntake'

vi.mock('@/base/notices/notification')
beforeEach(() => {
  vi.resetAllMocks()
})

const file = (name: string, content = name) => new File([content], name)
const warnings = () => vi.mocked(notification.warning).mock.calls.flat()

function open(baselineTypes = '.pdf,.txt,.xlsx') {
  store.commit('SET_CONFIG', {
    similarity_support_file_types: '.pdf',
    similarity_file_count_limit: 3,
    similarity_max_file_size_mb: 1,
    supported_benchmark_file_types: baselineTypes,
  })
  const form = reactive({ ...initialProjectForm(store.state.config), useBaseline: true })
  const intake = useDocumentIntake(form)
  return { form, intake, names: () => intake.fileList.map(({ name }) => name) }
}

test('the digest is the MD5 of all slices', async () => {
  expect(await computeFileHash(new Blob(['message digest']), 4)).toBe('f96b697d7cb7938d525a2f31aaf161d0')
})

test.each([
  { name: 'a copy under another name', added: file('b.pdf', 'a.pdf'), warning: '检测到重复文档' },
  { name: 'another file of the same name', added: file('a.pdf', 'other'), warning: '检测到重复文档' },
  { name: 'a copy of the baseline', added: file('b.pdf', 'base.pdf'), warning: '检测到重复文档' },
  { name: 'an empty file', added: file('b.pdf', ''), warning: '文件大小不能为0KB' },
  { name: 'another type', added: file('b.txt'), warning: '仅支持 pdf，其他格式文档无法上传' },
  {
    name: 'a byte too many',
    added: file('b.pdf', 'x'.repeat(2 ** 20 + 1)),
    warning: '上传文档大小不能超过 1MB，请重新上传',
  },
])('$name is refused, also while the files before it are still being read', async ({ added, warning }) => {
  const { intake, names } = open()
  intake.addBaseline([file('base.pdf')])
  intake.addDocuments([file('a.pdf')])
  await intake.addDocuments([added, file('REPORT.PDF')])
  expect([names(), warnings()]).toEqual([['a.pdf', 'REPORT.PDF'], [warning]])
})

test('too many at once fill the list and are told of once', async () => {
  const { intake, names } = open()
  await intake.addDocuments(['a', 'b', 'c', 'd', 'e'].map((name) => file(`${name}.pdf`)))
  await intake.addBaseline([file('one.pdf'), file('two.pdf')])
  expect([names(), intake.baseline?.name]).toEqual([['a.pdf', 'b.pdf', 'c.pdf'], 'one.pdf'])
  expect(warnings()).toEqual(['最大上传文档数为3', '基准文档仅支持上传 1 份'])
})

test('a workbook as baseline brings the related-party check with it, and is sent only while a baseline is wanted', async () => {
  const { form, intake } = open('.xlsx')
  await intake.addBaseline([file('parties.xlsx')])
  await intake.addDocuments([file('a.pdf')])
  async function stateWith(useBaseline: boolean) {
    form.useBaseline = useBaseline
    await nextTick()
    const upload = buildSimilarityUploadForm({
      projectId: 5,
      form,
      baseline: intake.baseline,
      documents: intake.fileList,
      withMeta: false,
    })
    return [form.enable_related_party_check, [...upload.keys()].join()]
  }
  expect(await stateWith(false)).toEqual([false, 'file,config,project_id'])
  expect(await stateWith(true)).toEqual([true, 'baseline_file,file,config,project_id'])
})

test('the related-party check removes a baseline that it cannot read', async () => {
  const { form, intake } = open()
  await intake.addBaseline([file('notes.txt')])
  form.enable_related_party_check = true
  await nextTick()
  expect([intake.baseline, warnings()]).toEqual([undefined, [expect.stringContaining('基准文档仅支持 PDF 或 Excel')]])
})
