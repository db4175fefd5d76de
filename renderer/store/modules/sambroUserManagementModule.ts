/*
 * Hands each payload to the matching API call and returns its result; nothing is kept in the
 * store, so callers must hold the answer themselves.
 */
import { getSambroUserFiles, getSambroUsers, lockSambroUser, type UserLock } from '@/session/api/sambroUsers'
import type { Query } from '@/session/request/types'

export const sambroUserManagementModule = {
  namespaced: true,
  actions: {
    fetchSambroUsers: (_: unknown, params?: Query) => getSambroUsers(params),
    fetchSambroUserFiles: (_: unknown, params?: Query) => getSambroUserFiles(params),
    lockSambroUser: (_: unknown, data: UserLock) => lockSambroUser(data),
  },
}
