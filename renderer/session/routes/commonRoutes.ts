import type { RouteRecordRaw } from 'vue-router'
import { env } from '../env'
import { signInRoute } from './signInRoute'

const NotFound = () => import('@/administration/NotFound.vue')

/** The routes of every edition. Each screen is loaded when it is first opened. */
export const commonRoutes: readonly RouteRecordRaw[] = [
  { path: '/', redirect: () => ({ name: env('DEFAULT_ROUTE') || 'projectList' }) },
  signInRoute('/login', 'login', () => import('../signIn/Login.vue')),
  { path: '/projectList', name: 'projectList', component: { render: () => null }, meta: { feature: 'enableCompare' } },
  { path: '/404', name: 'notFound', component: NotFound, meta: { hideHeader: true } },
  { path: '/:pathMatch(.*)*', name: '404', component: NotFound, meta: { hideHeader: true } },
]
