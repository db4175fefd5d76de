import { readFile, rm } from 'node:fs/promises'
import { win32 } from 'node:path'
import { Router } from 'express'
import { uniq } from 'lodash-es'
import { z } from 'zod'
import { CONVERT_STATUS, CONVERT_TYPE, MAX_FILE_SIZE } from '@/session/api/conversion'
import type { Access } from '../Access'
import { ApiError, ErrorType } from '../http/ApiError'
import { answer, attachAs, sendStored } from '../http/answer'
import { receiveFiles, uploadsOf } from '../http/receiveFiles'
import { numberEqualNames } from '../numberEqualNames'
import type { ServiceContext } from '../ServiceContext'
import { pageOf } from './selectRows'

const Codes = z
  .string()
  .default('')
  .transform((list) => uniq(list.split(',').filter(Boolean)))

const UploadForm = z.object({ type: z.enum(CONVERT_TYPE), force_ocr: z.stringbool().default(false) })

const TaskQuery = z.object({
  page: z.coerce.number().default(1),
  size: z.coerce.number().default(10),
  desc: z.stringbool().default(true),
  status_list: Codes,
  type_list: Codes,
})

const isAmong = (codes: string[], code: number | string) => codes.length === 0 || codes.includes(String(code))

export function conversionCalls({ comparisons, conversions }: ServiceContext): Router {
  const receiveFile = receiveFiles(comparisons.incoming, { files: 1, sizeMB: MAX_FILE_SIZE / 1024 ** 2 })

  function resultFor(access: Access, id: string) {
    const conversion = access.record(conversions.find(id), '转换任务不存在')
    if (conversion.status !== CONVERT_STATUS.SUCCESS) throw new ApiError(409, `“${conversion.name}”没有转换结果`)
    return conversions.resultOf(conversion)
  }

  return Router()
    .post('/diff/convert-pdf', receiveFile, async (request, response) => {
      const file = uploadsOf(request).at(0)
      try {
        if (!file?.size) throw new ApiError(400, '上传文件不能为空', ErrorType.EMPTY_UPLOAD)
        // without any path: it becomes a name in a ZIP archive
        const name = win32.basename(file.originalname)
        const fields = { ...UploadForm.parse(request.body), uid: response.locals.access.account.id, name }
        return answer(response, { id: conversions.add(fields, file.path).id })
      } finally {
        if (file) await rm(file.path, { force: true })
      }
    })
    .get('/diff/convert-pdf/list', ({ query }, response) => {
      const { page, size, desc, status_list, type_list } = TaskQuery.parse(query)
      const { account } = response.locals.access
      const tasks = conversions
        .all()
        .filter(
          ({ uid, status, type }) => uid === account.id && isAmong(status_list, status) && isAmong(type_list, type),
        )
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
      attachAs(response, '格式转换结果.zip').type('zip').send(archive)
    })
    .get('/diff/convert-pdf/:id/download', ({ params }, response) => {
      const { name, path } = resultFor(response.locals.access, params.id)
      sendStored(attachAs(response, name), path)
    })
}
