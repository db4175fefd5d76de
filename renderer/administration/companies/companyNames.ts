/*
 * Sends the administration's calls for company names: list, create, change, delete, and proposals
 * for short names. The functions keep no state and return the promise of `request`, so a caller
 * deals with failures and reloads its list itself.
 */
import type { CompanyName, WrittenCompany } from '@/session/protocol/CompanyName'
import { path } from '@/session/request/path'
import { request } from '@/session/request/request'
import type { ApiEnvelope, Paged } from '@/session/request/types'

export function getCompanyList(params: { page: number; size: number; keyword: string }) {
  return request<ApiEnvelope<Paged<CompanyName>>>({ url: '/company-names', params })
}

export function createCompany(data: WrittenCompany) {
  return request({ url: '/company-names', method: 'POST', data })
}

export function updateCompany(id: number, data: WrittenCompany) {
  return request({ url: path`/company-names/${id}`, method: 'PUT', data })
}

export function deleteCompany(id: number) {
  return request({ url: path`/company-names/${id}`, method: 'DELETE' })
}

/** The short names that the server proposes for a full name. */
export function generateAbbreviations(company_name: string) {
  // `abbreviations` is optional, so a caller must cope with an answer that has none.
  return request<ApiEnvelope<{ abbreviations?: string[] }>>({
    url: '/company-names/generate-abbreviations',
    method: 'POST',
    data: { company_name },
  })
}
