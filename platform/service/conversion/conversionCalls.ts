import { readFile } from 'node:fs/promises'
import { win32 } from 'node:path'
import { Router } from 'express'
import { uniq } from 'lodash-es'
import { z } from 'zod'
import { CONVERT_STATUS, CONVERT_TYPE, MAX_FILE_SIZE } from '@/session/protocol/ConvertTask'
import { ApiError, emptyUpload } from '../base/ApiError'
import { numberEqualNames } from '../base/numberEqualNames'
import type { Access } from '../http/Access'
import { answer, attachAs, sendMade, sendStored } from '../http/answer'
import { type ReceivedForm, receiveFiles } from '../http/receiveFiles'
import { PAGING, pageOf } from '../lists/pageOf'
import type { ServiceContext } from '../ServiceContext'

const Codes = z
  .string()
  .default('')
  .transform((list) => uniq(list.split(',').filter(Boolean)))

const UploadForm = z.object({ type: z.enum(CONVERT_TYPE), force_ocr: z.stringbool().default(false) })

const TaskQuery = z.object({
  ...PAGING,
  desc: z.stringbool().default(true),
  status_list: Codes,
  type_list: Codes,
})

const isAmong = (codes: string[], code: number | string) => codes.length === 0 || codes.includes(String(code))

export function conversionCalls({ comparisons, conversions }: ServiceContext): Router {
  const limits = { files: 1, sizeMB: MAX_FILE_SIZE / 1024 ** 2 }

  function storeUpload({ body, files }: ReceivedForm, access: Access) {
    const file = files.at(0)
    if (!file?.size) throw emptyUpload()
    // the name loses any path, since it becomes a name in a ZIP archive
    const name = win32.basename(file.originalname)
    return { id: conversions.add({ ...UploadForm.parse(body), uid: access.account.id, name }, file.path).id }
  }

  function resultFor(access: Access, id: string) {
    const conversion = access.record(conversions.find(id), '转换任务不存在')
    if (conversion.status !== CONVERT_STATUS.SUCCESS) throw new ApiError(409, `“${conversion.name}”没有转换结果`)
    return conversions.resultOf(conversion)
  }

  return Router()
    .post('/diff/convert-pdf', receiveFiles(comparisons.incoming, limits, storeUpload))
    .get('/diff/convert-pdf/list', ({ query }, response) => {
      const { page = 1, size = 10, desc, status_list, type_list } = TaskQuery.parse(query)
      const tasks = response.locals.access
        .own(conversions.all())
        .filter(({ status, type }) => isAmong(status_list, status) && isAmong(type_list, type))
        .map(({ id, name, created_utc, type, status, err_msg }) => ({
          id,
          name,
          created_utc,
          type: Number(type),
          status,
          err_msg,
        }))
      return answer(response, { page, size, ...pageOf(desc ? tasks.reverse() : tasks, { page, size }) })
    })
    .get('/diff/convert-pdf/batch-download', async ({ query }, response) => {
      const results = Codes.parse(query.ids).map((id) => resultFor(response.locals.access, id))
      if (results.length === 0) throw new ApiError(400, '请先选择要下载的文件')
      const { zipSync } = await import('fflate')
      const contents = await Promise.all(results.map(({ path }) => readFile(path)))
      const files = numberEqualNames(results.map(({ name }) => name)).map((name, index) => [name, contents[index]])
      // Word and Excel files are packed already
      const archive = zipSync(Object.fromEntries(files), { level: 0 })
      sendMade(response, '格式转换结果.zip', archive)
    })
    .get('/diff/convert-pdf/:id/download', ({ params }, response) => {
      const { name, path } = resultFor(response.locals.access, params.id)
      sendStored(attachAs(response, name), path)
    })
}
