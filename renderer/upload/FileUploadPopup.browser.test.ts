/*
 * Mounts the upload dialog in a real browser page, drops files on it, clicks through it and checks
 * the forms it hands out. openDialog sets the build, the configuration and the user before
 * mounting, and returns helpers bound to that one dialog: drop imitates a drag from the desktop,
 * and forms reads what was queued. The dialog uses the page's shared store, so openDialog commits
 * its whole setup anew for each dialog. Requests a test does not script stay open until it answers
 * them.
 */
import 'element-plus/dist/index.css'
import { scriptRequests } from '@tests/harness/scriptRequests'
import { setBuildSettings } from '@tests/setBuildSettings'
import { mount } from '@vue/test-utils'
import { strToU8, zipSync } from 'fflate'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { notification } from '@/base/notices/notification'
import type { UploadItem } from '@/session/protocol/UploadQueueEntry'
import { connectSession } from '@/session/sessionLinks'
import { store } from '@/store/store'
import FileUploadPopup from './FileUploadPopup.vue'
import type { UploadCompareInfo } from './UploadCompareInfo'

vi.mock('@/session/request/request')

/**
 * Exact, because a short name such as 是 could otherwise match inside a longer one.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const text = (shown: string) => page.getByText(shown, { exact: true })
/** The drop areas, in the order of the tabs. */
const [DOCUMENT_1, DOCUMENT_2, FOLDER_1, FOLDER_2, ARCHIVE_1, ARCHIVE_2] = [0, 1, 2, 3, 4, 5]

/**
 * The defaults stand for a plain new comparison by a user with both rights.
 */
async function openDialog(edition: string, compareInfo: UploadCompareInfo = {}, compare_types = ['FILE', 'FOLDER']) {
  setBuildSettings({ APP_DIST: edition })
  connectSession({ store })
  // The folder limit is kept low so that a handful of files can exceed it.
  store.commit('SET_CONFIG', {
    supported_file_types: '.png,.doc,.docx,.xls',
    supported_compressed_file_types: '.zip',
    enable_folder_compare: true,
    enable_html_compare: true,
    folder_file_limit: 3,
  })
  store.commit('SET_USER_INFO', { id: 1, config: { compare_types, file_types: ['contract'] } })
  store.commit('SET_ISLOGIN', true)
  // The dialog hands over either one upload or a list of them; both are flattened into this array.
  const queued: UploadItem[] = []
  const onAddUploadZipFiles = vi.fn()
  const wrapper = mount(FileUploadPopup, {
    props: { compareInfo, onAddNeedUploadFiles: (uploads) => queued.push(...[uploads].flat()), onAddUploadZipFiles },
    global: { provide: { afterContrastBegin() {} } },
    attachTo: document.body,
  })
  // Notices are shown outside the dialog's own element, so unmounting alone is not relied on to
  // clear them before the next test.
  onTestFinished(() => {
    wrapper.unmount()
    notification.close()
  })
  await expect.element(page.getByRole('dialog')).toBeVisible()

  /** A path with a "/" is that of a file in a folder. */
  async function drop(area: number, ...given: (string | File)[]) {
    // A string serves as the file's path and its content: 旧/a.png becomes a file named a.png that
    // contains 旧/a.png. That content later tells which file ended up in which field.
    const files = given.map((path) => {
      if (path instanceof File) return path
      const file = new File([path], path.split('/').at(-1) ?? '')
      // webkitRelativePath is a getter without a setter, so a plain assignment would not work; the
      // property is defined on the object itself.
      return Object.defineProperty(file, 'webkitRelativePath', { value: path.includes('/') ? path : '' })
    })
    // Without a file system entry, the relative path is the one sign that a file came from a
    // folder.
    const items = files.map((file) => ({ webkitGetAsEntry: () => null, getAsFile: () => file }))
    // The Event constructor ignores dataTransfer, so it is added afterwards.
    const event = Object.assign(new Event('drop'), { dataTransfer: { files, items } })
    // The index counts the areas of all tabs together: two for documents come first, so the left
    // folder is number 2.
    wrapper.findAll('.file-drop-area')[area].element.dispatchEvent(event)
  }

  /** The fields of the queued forms, files by their content. */
  async function forms() {
    // Queueing follows requests and file checks, so the first form may arrive some time after the
    // click. The wait ends with that first form.
    await expect.poll(() => queued.length).toBeGreaterThan(0)
    // Files become their text and config its parsed JSON; other fields stay strings, which is why
    // ids are compared as '7' and not 7.
    const read = async ([field, value]: [string, FormDataEntryValue]) => [
      field,
      value instanceof File ? await value.text() : field === 'config' ? JSON.parse(value) : value,
    ]
    return Promise.all(
      queued.map(async ({ formData }) => Object.fromEntries(await Promise.all([...formData].map(read)))),
    )
  }
  return { wrapper, queued, onAddUploadZipFiles, drop, forms }
}

test.each<{ info: UploadCompareInfo; rights?: string[]; tabs: string }>([
  { info: { compareName: '年报' }, tabs: '上传文档 上传文件夹 上传压缩包' },
  { info: { compareId: 1, compareType: 1 }, tabs: '上传文档' },
  { info: { compareId: 1, compareType: 2, is_compressed_folder: false }, tabs: '上传文件夹' },
  { info: { compareId: 1, compareType: 2, is_compressed_folder: true }, tabs: '上传压缩包' },
  { info: { compareId: 1, customer: 'yardo_pem_task' }, rights: [], tabs: '上传文档 上传文件夹' },
])('opened for $info it offers $tabs', async ({ info, rights, tabs }) => {
  // A row without rights passes undefined, so openDialog's default of both rights applies. The
  // last row passes an empty list and still gets two tabs, as a workflow task does not depend on
  // the rights.
  const { wrapper } = await openDialog('ZOLTRA', info, rights)
  await expect.poll(() => wrapper.findAll('[role="tab"]').map((tab) => tab.text())).toEqual(tabs.split(' '))
})

test('a user without any right is told so, and can only cancel', async () => {
  const { wrapper } = await openDialog('DARVOL', {}, [])
  await expect.element(text('当前用户没有功能权限')).toBeVisible()
  expect(wrapper.findAll('.footer button').map((shown) => shown.text())).toEqual(['取 消'])
})

test('two documents go out with kind, options and columns, and the dialog stays until they have', async () => {
  // The creation is left unscripted, so that the test can fail it once and then answer it.
  const { last } = scriptRequests()
  const { wrapper, drop, forms } = await openDialog('DARVOL', { compareName: '年报' })
  await text('全选').first().click()
  await drop(DOCUMENT_1, 'a.doc')
  await drop(DOCUMENT_2, 'b.doc')
  await expect.element(text('差异识别：').first()).not.toBeVisible()
  // The area takes one document: a.png replaces a.doc, and the second file of the drop is left
  // out.
  await drop(DOCUMENT_1, 'a.png', 'ignored.png')
  // Ticks the box of the second document only, hence column 1 for file2 and 0 for file1 below.
  await text('该文档含多栏排版').last().click()
  await button('开 始').click()
  // waitFor retries until the request has been sent. After the refusal the dialog is still open
  // and the start can be pressed again.
  await vi.waitFor(() => last('POST /compares/new').fail({ message: '次数已用完' }))
  await expect.element(text('次数已用完')).toBeVisible()
  await button('开 始').click()
  // Pressed while the creation is still open. The single close event at the end, with isUploaded
  // true, shows that this click did not close the dialog early.
  await wrapper.get('.el-dialog__headerbtn').trigger('click')
  await vi.waitFor(() => last('POST /compares/new').answer({ data: { id: 7 } }))

  const config = {
    file_type: 'contract',
    ignore_case: false,
    use_rs_quenvar: false,
    file1: { column: 0 },
    file2: { column: 1 },
  }
  expect(await forms()).toMatchObject([{ cmp_id: '7', name: '年报', file1: 'a.png', file2: 'b.doc', config }])
  expect(wrapper.emitted('close')).toEqual([[{ isUploaded: true }]])
})

test('a start goes on when its user leaves, from whichever tab', async () => {
  const { last } = scriptRequests({ 'POST /compare/file-relation': { data: { matches: [['a.png', 'a.png']] } } })
  const open = () => openDialog('ZOLTRA')
  // Unmounts after the request has gone out and before its answer, so the rest of the start has to
  // work without the dialog.
  async function leaveDuring(call: string, { wrapper }: Awaited<ReturnType<typeof open>>) {
    await vi.waitFor(() => last(call))
    wrapper.unmount()
    await last(call).answer({ data: { id: 7 } })
  }

  const documents = await open()
  await documents.drop(DOCUMENT_1, 'a.png')
  await documents.drop(DOCUMENT_2, 'b.png')
  await button('开 始').click()
  await leaveDuring('POST /compares/new', documents)
  expect(await documents.forms()).toMatchObject([{ cmp_id: '7' }])

  const folders = await open()
  await text('上传文件夹').click()
  await folders.drop(FOLDER_1, '旧/a.png')
  await folders.drop(FOLDER_2, '新/a.png')
  // Folders take a step more than documents: the files are paired first, then the start has to be
  // confirmed.
  await button('下一步').click()
  await button('开 始').click()
  await button('是').click()
  await leaveDuring('POST /compare/create-folder', folders)
  // The id from the answer becomes the parent of each pair, where a document comparison carries it
  // as cmp_id.
  expect(await folders.forms()).toMatchObject([{ parent: '7' }])

  const archives = await open()
  await text('上传压缩包').click()
  await archives.drop(ARCHIVE_1, 'a.zip')
  await archives.drop(ARCHIVE_2, 'b.zip')
  await button('开始上传').click()
  await leaveDuring('POST /compare/folder/compressed', archives)
  // Archives leave through an event of their own and not through the queue, with the id still a
  // number.
  await expect.poll(() => archives.onAddUploadZipFiles.mock.calls).toMatchObject([[{ folder_id: 7 }]])
})

test('the start waits while a document is checked, and one that was replaced meanwhile stays away', async () => {
  // The comparison already exists, so the start needs no creation request and nothing is scripted.
  const { wrapper, drop, forms } = await openDialog('DARVOL', { compareId: 3, compareType: 1 })
  // A zip with just the core properties is enough to stand for a Word file here.
  const core = strToU8('<coreProperties/>')
  const slow = new File([zipSync({ 'docProps/core.xml': core }).slice()], 'slow.docx')
  // The original is bound before it is replaced; otherwise the replacement would call itself.
  const slice = slow.slice.bind(slow)
  let finish = () => {}
  const disk = new Promise<void>((resolve) => {
    finish = resolve
  })
  // Only reading bytes from a slice is held up, which keeps the document's check pending for as
  // long as the test wants.
  slow.slice = (...range) =>
    Object.assign(slice(...range), { arrayBuffer: () => disk.then(() => slice(...range).arrayBuffer()) })
  await drop(DOCUMENT_1, 'a.png')
  await drop(DOCUMENT_2, 'b.png')
  await expect.element(button('开 始')).toBeEnabled()

  await drop(DOCUMENT_1, slow)
  await expect.element(button('开 始')).toBeDisabled()
  expect(wrapper.findAll('[aria-busy="true"]')).toHaveLength(1)
  // Replaces the document in the middle of its check. The start is free again at once and does not
  // wait for the abandoned check.
  await drop(DOCUMENT_1, 'c.png')
  await expect.element(button('开 始')).toBeEnabled()
  // Lets the abandoned check finish; its result must not put slow.docx back in place of c.png.
  finish()
  // The same file passes now, since its reads are no longer held up.
  await drop(DOCUMENT_2, slow)
  await expect.element(text('slow.docx')).toBeVisible()
  await button('开 始').click()
  // PK is how a zip file begins, so file2 is the slow document and file1 the one that replaced it.
  expect(await forms()).toMatchObject([{ file1: 'c.png', file2: expect.stringMatching(/^PK/) }])
})

test('two workbooks are read as HTML, whatever was chosen for the Word files before them', async () => {
  const { wrapper, drop, forms } = await openDialog('DARVOL', { compareId: 3, compareType: 1 })
  await drop(DOCUMENT_1, 'a.doc')
  await drop(DOCUMENT_2, 'b.doc')
  // For two Word files these options stay hidden until the parse mode below is chosen.
  await expect.element(text('差异识别：').first()).not.toBeVisible()
  await wrapper.get('.upload-parse-config .el-select__wrapper').trigger('click')
  await page.getByRole('option', { name: 'skelmar' }).click()
  await expect.element(text('差异识别：').first()).toBeVisible()

  await drop(DOCUMENT_1, 'a.xls')
  await drop(DOCUMENT_2, 'b.xls')
  await button('开 始').click()
  // Compared with toEqual, so any option left over from the Word files would fail the test.
  expect(await forms()).toEqual([{ cmp_id: '3', file1: 'a.xls', file2: 'b.xls', config: { is_html_compare: true } }])
})

test('a folder is refused whole when it is too large, and a loose file is no folder', async () => {
  const { drop } = await openDialog('DARVOL')
  await text('上传文件夹').click()
  // Five files, from 新/a.png to 新/e.png, against a limit of three.
  await drop(FOLDER_2, ...[...'abcde'].map((name) => `新/${name}.png`))
  await expect.element(text('右侧文件夹中文档数量已超过3个，请重新调整后再上传')).toBeVisible()
  await drop(FOLDER_1, 'loose.png')
  await expect.element(text('请上传文件夹')).toBeVisible()
  // A remove button would mean that one of the two refused drops had been kept.
  await expect.element(button('移除')).not.toBeInTheDocument()
})

test('every document that a folder leaves out is named, as long as the folder stands in the dialog', async () => {
  const { wrapper, drop } = await openDialog('DARVOL')
  // The first folder holds 32 files, so the limit of three has to go up; the spread keeps the
  // other settings.
  store.commit('SET_CONFIG', { ...store.state.config, folder_file_limit: 50 })
  const photos = Array.from({ length: 30 }, (_, index) => `旧/照片${index}.gif`)
  const notices = () => document.querySelectorAll('.el-notification').length
  await text('上传文件夹').click()
  // The text file comes after thirty photos, so a list cut short would not name it.
  await drop(FOLDER_1, '旧/a.png', ...photos, '旧/租赁合同.txt')
  await expect.element(page.getByText('租赁合同.txt')).toBeVisible()
  await drop(FOLDER_2, '新/a.png', '新/b.txt')
  await expect.poll(notices).toBe(2)
  // Removing a folder takes its own notice away and leaves the other folder's; unmounting clears
  // the last one.
  await button('移除').first().click()
  await expect.poll(notices).toBe(1)
  wrapper.unmount()
  await expect.poll(notices).toBe(0)
})

test("a workflow task's folders are named first; each pair carries its columns and its parse mode", async () => {
  const NAMING = 'POST /tasks/projects/compare/4/folder'
  const { sentTo } = scriptRequests({
    'POST /compare/file-relation': {
      data: {
        matches: [
          ['附件/a.doc', 'a.doc'],
          ['b.png', 'b.png'],
        ],
      },
    },
    [NAMING]: {},
  })
  const { drop, forms } = await openDialog('YARDO-PEM', { compareId: 4, customer: 'yardo_pem_task' })
  await text('上传文件夹').click()
  // The last two names have the prefixes of macOS companion files and Office lock files. They and
  // README, which has no extension, do not reach the pairing request, while the unpaired 旧/a.doc
  // does.
  await drop(FOLDER_1, '旧/附件/a.doc', '旧/b.png', '旧/README', '旧/a.doc', '旧/._b.png', '旧/~$a.doc')
  await drop(FOLDER_2, '新/a.doc', '新/b.png')
  await expect.element(button('下一步')).toBeEnabled()
  // Concerns the left folder alone, so each pair has column 1 for file1 and 0 for file2.
  await text('该文件夹中含有多栏排版文档').first().click()
  await page.elementLocator(document.querySelectorAll('.upload-folder-column-config')[0]).getByText('全选').click()
  await button('下一步').click()
  await button('开 始').click()
  await button('是').click()

  const columns = { file1: { column: 1 }, file2: { column: 0 } }
  // The parse mode is set for each pair: the select-all above reaches the Word pair and not the
  // images. 旧/a.doc has no partner in the answer and gets no form.
  expect(await forms()).toMatchObject([
    { parent: '4', file1: '旧/附件/a.doc', file2: '新/a.doc', config: { ...columns, is_html_compare: true } },
    { parent: '4', file1: '旧/b.png', file2: '新/b.png', config: { ...columns, is_html_compare: false } },
  ])
  // Paths are sent without the top folder, so 旧/附件/a.doc becomes 附件/a.doc. The order is not that
  // of the drop, where b.png came before a.doc.
  expect(sentTo('POST /compare/file-relation')[0].data).toEqual({
    file1: ['附件/a.doc', 'a.doc', 'b.png'],
    file2: ['a.doc', 'b.png'],
  })
  expect(sentTo(NAMING)[0].data).toEqual({ folder1_name: '旧', folder2_name: '新' })
})

test('pairs show the end of long names, where contracts made from one form differ', async () => {
  // The names share their first 57 characters, four times the company's 13 and then 劳动合同-, so a
  // label cut at its end would look the same for both.
  const names = ['张晓宇', '王子涵'].map((name) => `${'云川市恒瑞精密制造有限公司'.repeat(4)}劳动合同-${name}.doc`)
  scriptRequests({ 'POST /compare/file-relation': { data: { matches: names.map((name) => [name, name]) } } })
  const { drop } = await openDialog('DARVOL')
  await text('上传文件夹').click()
  for (const area of [FOLDER_1, FOLDER_2]) await drop(area, ...names.map((name) => `合同/${name}`))
  await button('下一步').click()
  // Measured by position, because the text of an element is the same whether or not it is clipped.
  const endsInSight = () =>
    [...document.querySelectorAll('.side-0 .end, .side-1 .end')].flatMap((end) => {
      // An end outside a select item gets a room of 0 and so counts as out of sight.
      const room = end.closest('.el-select__selected-item')?.getBoundingClientRect().right ?? 0
      return end.getBoundingClientRect().right <= room ? [end.textContent] : []
    })
  const ends = ['劳动合同-张晓宇.doc', '劳动合同-王子涵.doc']
  // Each name is expected twice in a row, once for either side of its pair.
  await expect.poll(endsInSight).toEqual(ends.flatMap((end) => [end, end]))
})
