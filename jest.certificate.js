// The local service needs its certificate before the first test: only Node itself can make one, not the tests' browser.
module.exports = async () => {
  await require('./standin/certificate').loadCertificate();
};
