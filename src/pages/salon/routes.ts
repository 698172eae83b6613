import type { RouteRecordRaw } from 'vue-router'

export const salonPages: RouteRecordRaw[] = [
  { path: '/meiye/comment/config', name: 'commentConfig', component: () => import('./CommentSettings.vue'), meta: { title: '评价设置' } },
  { path: '/meiye/comment/record', name: 'commentRecordManage', component: () => import('./CommentList.vue'), meta: { title: '评价记录' } },
  { path: '/meiye/comment/chart', name: 'commentChart', component: () => import('./CommentStatistics.vue'), meta: { title: '评价统计' } },
  { path: '/meiye/pattern/tag', name: 'patternTag', component: () => import('./ArticleTagList.vue'), meta: { title: '文章分类、标签列表' } },
  { path: '/meiye/pattern/edit-tag', name: 'patterEditTag', component: () => import('./ArticleTagEditor.vue'), meta: { title: '编辑分类、标签' } },
  { path: '/meiye/pattern/article', name: 'patternArticle', component: () => import('./ArticleList.vue'), meta: { title: '文章列表' } },
  { path: '/meiye/pattern/edit-article', name: 'patterEditArticle', component: () => import('./ArticleEditor.vue'), meta: { title: '编辑文章' } },
]
