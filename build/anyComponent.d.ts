/** The demo service's check doesn't look into components. */
declare module '*.vue' {
  const component: import('vue').Component
  export default component
}
