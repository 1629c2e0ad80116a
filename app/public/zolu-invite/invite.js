// This page opens in whatever browser a chat app has, so it is plain and small.
(function () {
  var code = (new URLSearchParams(location.search).get("code") || "").trim().toUpperCase();
  if (!/^[0-9A-Z]{6}$/.test(code)) return;
  var text = document.getElementById("friend-code");
  var copy = document.getElementById("copy");
  text.textContent = code;
  document.getElementById("code").hidden = false;

  copy.addEventListener("click", function () {
    var clipboard = navigator.clipboard;
    var isCopied = clipboard ? clipboard.writeText(code) : Promise.reject(new Error("no clipboard"));
    isCopied.then(
      function () {
        copy.textContent = copy.dataset.copied;
      },
      function () {
        // Then it lies under her finger, chosen.
        getSelection().selectAllChildren(text);
        copy.textContent = copy.dataset.hold;
      },
    );
  });
})();
