/*
 * Keeps a list of companies and their short names behind HTTP calls. A body is parsed by its
 * schema before the store is touched, so a malformed one throws and leaves the list as it was.
 * Editing and removing both go through toChange, which finds the company and has the caller's
 * access record check the right to change it.
 */
import { type Response, Router } from 'express'
import { z } from 'zod'
import type { CompanyName } from '@/session/protocol/CompanyName'
import { answer } from '../http/answer'
import { holds } from '../lists/holds'
import { PAGING, pageOf } from '../lists/pageOf'
import type { ServiceContext } from '../ServiceContext'
import { proposeShortNames } from './proposeShortNames'

const Name = z.string().trim().min(1).max(100)
/**
 * Other keys of the body are dropped, so a client cannot set id or uid this way, while keys inside
 * meta are kept. An edit without meta passes on an empty one, because the default fills it in.
 */
const Company = z.object({ full_name: Name, short_names: z.array(Name), meta: z.looseObject({}).default({}) })
const Search = z.object({ ...PAGING, keyword: z.string().default('') })

/** Each user's list of companies and their short names. Administrators see all of them. */
export function companyCalls({ companies, accounts }: ServiceContext): Router {
  const toChange = ({ locals }: Response, id: string) =>
    locals.access.record(companies.find(id), '公司不存在', 'change')

  return Router()
    .get('/company-names', ({ query }, response) => {
      const { keyword, ...paging } = Search.parse(query)
      const found = companies
        .all()
        .filter((company) => response.locals.access.mayUse(company))
        .filter(({ full_name, short_names }) => holds(keyword, full_name, ...short_names))
        .map((company): CompanyName => ({ ...company, username: accounts.find(company.uid)?.profile.origin_id }))
      // The filters and the map have made a new array, so reversing it in place leaves the store's
      // own order alone.
      answer(response, pageOf(found.reverse(), paging))
    })
    .post('/company-names', ({ body }, response) => {
      const now = new Date().toISOString()
      const fields = {
        ...Company.parse(body),
        uid: response.locals.access.account.id,
        created_utc: now,
        updated_utc: now,
      }
      answer(
        response,
        companies.create((id) => ({ id, ...fields })),
      )
    })
    .put('/company-names/:id', ({ params, body }, response) => {
      companies.update(toChange(response, params.id), { ...Company.parse(body), updated_utc: new Date().toISOString() })
      answer(response)
    })
    .delete('/company-names/:id', ({ params }, response) => {
      companies.remove(toChange(response, params.id))
      answer(response)
    })
    .post('/company-names/generate-abbreviations', ({ body }, response) =>
      answer(response, { abbreviations: proposeShortNames(Name.parse(body.company_name)) }),
    )
}
