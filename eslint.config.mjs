import vue from "eslint-plugin-vue";
import ts from "typescript-eslint";
import vueParser from "vue-eslint-parser";

// oxlint does the rest, and faster. Here stands what needs types, and what names the right road.
const awaited = {
  "@typescript-eslint/no-floating-promises": "error",
  "@typescript-eslint/no-misused-promises": [
    "error",
    { checksVoidReturn: { arguments: false, attributes: false, properties: false, variables: false, returns: false } },
  ],
};
const address = "Use core/links: it knows each page's address and what may stand in it.";
const addresses = ["Literal[value=/^\\u002Fpages/]", "TemplateElement[value.raw=/^\\u002Fpages/]"].map((selector) => ({
  selector,
  message: address,
}));
const spread = {
  selector: "ObjectExpression > SpreadElement > ObjectExpression",
  message: "Write the fields themselves: a spread of a literal does nothing.",
};
const roads = {
  "no-restricted-globals": [
    "error",
    { name: "localStorage", message: "Use platform/storage: it survives a full or forbidden store." },
    { name: "sessionStorage", message: "Use platform/storage." },
    { name: "fetch", message: "Use core/apiClient: it signs, refreshes and tells errors apart." },
    { name: "alert", message: "Use platform/dialogs." },
    { name: "confirm", message: "Use confirmDialog of platform/dialogs." },
  ],
  "no-restricted-syntax": [
    "error",
    {
      selector:
        "MemberExpression[object.name='window'][property.name=/^(localStorage|sessionStorage|fetch|alert|confirm)$/]",
      message: "Use the module of platform or core.",
    },
    ...addresses,
    spread,
  ],
  "vue/no-restricted-syntax": ["error", ...addresses],
};

export default [
  {
    files: ["app/src/**/*.{ts,vue}"],
    languageOptions: {
      parser: vueParser,
      parserOptions: {
        parser: ts.parser,
        projectService: true,
        extraFileExtensions: [".vue"],
        tsconfigRootDir: import.meta.dirname,
      },
    },
    plugins: { "@typescript-eslint": ts.plugin, vue },
    rules: { ...awaited, ...roads, "vue/no-v-html": "error", "vue/no-unused-components": "error" },
  },
  {
    files: ["app/src/platform/**", "app/src/offline/**", "app/src/core/apiClient.ts", "app/src/core/session.ts"],
    rules: { "no-restricted-globals": "off", "no-restricted-syntax": ["error", ...addresses, spread] },
  },
  {
    files: ["app/src/routes.ts", "app/src/core/links.ts", "app/src/parts/**", "**/*.test.ts"],
    rules: {
      "no-restricted-globals": "off",
      "no-restricted-syntax": ["error", spread],
      "vue/no-restricted-syntax": "off",
    },
  },
  // Our own drawings, inlined by the build.
  {
    files: ["app/src/ui/AppIcon.vue", "app/src/ui/ZoluPicture.vue"],
    plugins: { vue },
    rules: { "vue/no-v-html": "off" },
  },
  {
    files: ["{server,content,rules}/src/**/*.ts"],
    languageOptions: {
      parser: ts.parser,
      parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname },
    },
    plugins: { "@typescript-eslint": ts.plugin },
    rules: { ...awaited, "no-restricted-syntax": ["error", spread] },
  },
];
