import type { RouteRecordRaw } from 'vue-router'
import { env } from '@/base/env'
import { signOut } from '../signOut'
import { signInRoute } from './signInRoute'

const DiffResultPage = () => import('@/results/DiffResult/DiffResult.vue')
const notFound = {
  component: () => import('@/administration/NotFound.vue'),
  props: { signOut },
  meta: { hideHeader: true },
}

/** The routes of every edition. Each screen is loaded when it is first opened. */
export const commonRoutes: readonly RouteRecordRaw[] = [
  { path: '/', redirect: () => ({ name: env('DEFAULT_ROUTE') || 'projectList' }) },
  signInRoute('/login', 'login', () => import('@/session/signIn/Login.vue')),
  {
    path: '/projectList',
    name: 'projectList',
    component: () => import('@/lists/ProjectList.vue'),
    meta: { feature: 'enableCompare' },
  },
  // an older address of the list, with the same search and page in its query
  { path: '/fileList', name: 'fileList', redirect: { name: 'projectList' } },
  {
    path: '/commonProjectList',
    name: 'commonProjectList',
    component: () => import('@/lists/CommonProjectList.vue'),
    meta: { feature: 'enableCommonCompare' },
  },
  {
    path: '/taskList',
    name: 'taskList',
    component: () => import('@/lists/tasks/TaskList.vue'),
    meta: { feature: 'enableTaskCompare' },
  },
  {
    path: '/taskCompares',
    name: 'taskCompares',
    component: () => import('@/lists/tasks/TaskCompares.vue'),
    props: ({ query }) => ({ taskId: Number(query.taskId) }),
    meta: { feature: 'enableTaskCompare' },
  },
  { path: '/taskDetail', name: 'taskDetail', component: () => import('@/lists/tasks/TaskDetail.vue') },
  { path: '/diffResult/:id', name: 'diffResult', component: DiffResultPage, meta: { hideHeader: true } },
  { path: '/otmDiffResult/:id', name: 'otmDiffResult', component: DiffResultPage, meta: { hideHeader: true } },
  { path: '/iframeDiffResult/:id', name: 'iframeDiffResult', component: DiffResultPage, meta: { hideHeader: true } },
  { path: '/pdfDiffResult', name: 'pdfDiffResult', component: DiffResultPage, meta: { hideHeader: true } },
  {
    path: '/htmlDiffResult/:id',
    name: 'HtmlDiffResult',
    component: () => import('@/results/html/HtmlDiffResult.vue'),
    meta: { hideHeader: true },
  },
  {
    path: '/revisionMode',
    name: 'RevisionMode',
    component: () => import('@/results/html/RevisionMode.vue'),
    meta: { hideHeader: true },
  },
  { path: '/diffResultShare', name: 'diffResultShare', component: DiffResultPage, meta: { hideHeader: true } },
  { path: '/diffResultDemo', name: 'diffResultDemo', component: DiffResultPage, meta: { hideHeader: true } },
  {
    path: '/diffResultDemoTab',
    name: 'diffResultDemoTab',
    component: DiffResultPage,
    meta: { feature: 'enableDemoResult' },
  },
  {
    path: '/repeatCheck',
    name: 'repeatCheck',
    component: () => import('@/repeat-check/projects/RepeatCheck.vue'),
    meta: { feature: 'enableRepeatCheckTab' },
  },
  {
    path: '/repeatCheckResult/:id',
    name: 'repeatCheckResult',
    component: () => import('@/repeat-check/results/RepeatCheckResult.vue'),
    meta: { feature: 'enableRepeatCheckTab', hideHeader: true },
  },
  {
    path: '/hybridRepeatCheck/:id',
    name: 'hybridRepeatCheck',
    component: () => import('@/repeat-check/results/HybridRepeatCheck.vue'),
    meta: { feature: 'enableHybridRepeatCheck', hideHeader: true },
  },
  {
    path: '/testDatasets',
    name: 'testDatasets',
    component: () => import('@/results/test-datasets/TestDatasets.vue'),
    meta: { feature: 'enableTestDatasets' },
  },
  {
    path: '/testDatasets/:datasetId',
    name: 'testDatasetDetail',
    component: () => import('@/results/test-datasets/TestDatasetDetail.vue'),
    meta: { feature: 'enableTestDatasets', hideHeader: true },
  },
  {
    path: '/userManagement',
    name: 'userManagement',
    component: () => import('@/administration/users/UserManagement.vue'),
    meta: { feature: 'enableUserManagement' },
  },
  {
    path: '/dashboard',
    name: 'dashboard',
    component: () => import('@/administration/statistics/Dashboard.vue'),
    meta: { feature: 'enableDashboard' },
  },
  {
    path: '/compareManagement',
    name: 'compareManagement',
    component: () => import('@/administration/queue/CompareManagement.vue'),
    meta: { feature: 'showCompareManagement' },
  },
  {
    path: '/companyAbbreviation',
    name: 'companyAbbreviation',
    component: () => import('@/administration/companies/CompanyAbbreviation.vue'),
    meta: { feature: 'enableCompanyAbbreviation' },
  },
  {
    path: '/ResultCompareSplit',
    name: 'ResultCompareSplit',
    component: () => import('@/results/ResultCompareSplit.vue'),
    meta: { hideHeader: true },
  },
  { path: '/404', name: 'notFound', ...notFound },
  { path: '/:pathMatch(.*)*', name: '404', ...notFound },
]
