import type { RouteRecordRaw } from 'vue-router'
import { env } from '../env'
import { signInRoute } from './signInRoute'

const ProjectList = () => import('@/lists/ProjectList.vue')
const NotFound = () => import('@/administration/NotFound.vue')

/** The routes of every edition. Each screen is loaded when it is first opened. */
export const commonRoutes: readonly RouteRecordRaw[] = [
  { path: '/', redirect: () => ({ name: env('DEFAULT_ROUTE') || 'projectList' }) },
  signInRoute('/login', 'login', () => import('../signIn/Login.vue')),
  { path: '/projectList', name: 'projectList', component: ProjectList, meta: { feature: 'enableCompare' } },
  { path: '/fileList', name: 'fileList', component: ProjectList, meta: { feature: 'enableCompare' } },
  {
    path: '/commonProjectList',
    name: 'commonProjectList',
    component: () => import('@/lists/CommonProjectList.vue'),
    meta: { feature: 'enableCommonCompare' },
  },
  { path: '/404', name: 'notFound', component: NotFound, meta: { hideHeader: true } },
  { path: '/:pathMatch(.*)*', name: '404', component: NotFound, meta: { hideHeader: true } },
]
