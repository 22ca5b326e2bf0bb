declare module 'virtual:english' {
  const table: Record<string, string>
  export default table
}
