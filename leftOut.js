// @ts-check

/**
 * Files of libraries that a phone's release does without; nothing of a library is loaded before it is used, so nobody
 * misses them. `npm test` follows every import: it refuses a pattern here once something of its files is used, and one
 * that fits no file any more.
 */
const UNUSED = [
  // The crash reporter's parts for web pages, for other libraries and for services that nothing here calls.
  /\/@sentry-internal\/(feedback|replay|replay-canvas)\//,
  /\/@sentry-internal\/browser-utils\/.+\/metrics\/(?!instrument|resourceTiming|utils|web-vitals\/lib\/observe)/,
  /\/@sentry\/browser\/.+\/feedback(Async|Sync)\.js$/,
  /\/@sentry\/browser\/.+\/(profiling|featureFlags)\//,
  /\/@sentry\/browser\/.+\/(browserTracingIntegration|linkedTraces|graphqlClient|webWorker)\.js$/,
  /\/@sentry\/core\/.+\/(vercel-ai|openai|anthropic-ai|google-genai|langchain|langgraph|mcp-server)\//,
  /\/@sentry\/core\/.+\/(supabase|requestdata|zoderrors|consola)\.js$/,
  /\/@sentry\/react-native\/.+\/(debugsymbolicator|timetodisplay)\.js$/,
  /\/@sentry\/react\/.+\/(reactrouter|tanstackrouter)/,
  // Ready-made animations of what comes, goes and moves, but for those that we play.
  /\/react-native-reanimated\/src\/layoutReanimation\/defaultAnimations\/(?!index|Fade)/,
  /\/react-native-reanimated\/src\/layoutReanimation\/defaultTransitions\/(?!index|Linear)/,
  // Compares the versions of two libraries, which only a development build asks for.
  /\/react-native-reanimated\/scripts\//,
  // How it would draw a screen's change, and a display for its developers.
  /\/react-native-reanimated\/src\/(screenTransition\/|component\/PerformanceMonitor)/,
  // Drawings are made of paths and rectangles.
  /\/react-native-svg\/src\/(css\/|filter-image\/|xml)/,
  /\/react-native-svg\/src\/elements\/(?!G\.|Path|Rect|Shape|Svg)/,
  /\/react-native-svg\/src\/fabric\/(?!index|\w+SvgView|Group|Path|Rect|Native|codegenUtils|utils)/,
  // Controls that we have from elsewhere.
  /\/react-native-gesture-handler\/src\/components\/(DrawerLayout|Pressable|Swipeable|touchables)\b/,
  /\/react-native-keyboard-controller\/src\/(views|components\/Keyboard(ChatScrollView|Toolbar))\//,
];

/** Used, but only in a browser or a development build: a search for imports can't tell. */
const USED_ELSEWHERE = [/\/react-native-reanimated\/src\/(layoutReanimation|common)\/web\//, /\/expo\/devtools\.js$/];

/** @param {string} path */
const isLeftOut = (path) => [...UNUSED, ...USED_ELSEWHERE].some((pattern) => pattern.test(path));

module.exports = { UNUSED, USED_ELSEWHERE, isLeftOut };
